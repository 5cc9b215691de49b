#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "framework/models/alignment.h"
#include "framework/models/model.h"
#include "framework/models/model_proxy_sort.h"
#include "framework/services/directory_watcher.h"
#include "framework/services/files.h"
#include "framework/services/shell_path.h"
#include "widgets/files/latest_request.h"
#include "widgets/graphics/icon.h"

namespace qwx {

/// The properties that all files of one kind share.
struct FileListType {
    quor::String name;
    std::vector<quor::String> iconNames; ///< icons of the desktop's theme, the best one first
};

struct FileListItem {
    quor::String name;
    quor::String path;
    quor::String sortKey; ///< sorts folders before files, and names without regard to case
    quor::FileInfo info;  ///< all 0 for a broken link
    std::shared_ptr<const FileListType> type;
    bool isAsked = false; ///< false until the details in `info` have been read
};

enum class FileListKind { Files = 0, Folders = 1, FoldersAndFiles = 2 };

struct FileListRequest {
    quor::ShellPath folder = {};
    quor::String filter =
        {}; ///< patterns with ";" between them, which files have to match; empty for all files
    FileListKind kind = FileListKind::FoldersAndFiles;
    /// How long the files' details are read before the list is returned.
    std::chrono::milliseconds patience{100};
};

/// Returns the items in a folder, sorted by their sort keys. Hidden items are left out. On a slow disk, only
/// the first items have all details. May be called from any thread.
std::vector<FileListItem> listFiles(const FileListRequest& request,
                                    const std::function<bool()>& isCancelled = {});

enum class FileListColumn { Name = 0, Size = 1, Type = 2, Modified = 3, Created = 4, Accessed = 5 };

/// The look of a column before the user changes it.
struct FileListColumnStyle {
    const char* sampleText; ///< a text that is as wide as the column
    quor::Alignment alignment;
    quor::ModelSortMode firstSortOrder;
};
const FileListColumnStyle& styleOf(FileListColumn column);

/// Has a row for each item in a folder. A worker lists the items, and lists them again when the folder
/// changes. On a slow disk, some details follow later.
class FileListModel final : public quor::Model {
  public:
    explicit FileListModel(std::chrono::milliseconds patience = FileListRequest().patience);

    /// Returns the visible rows, whose details are read first.
    std::function<std::vector<int>()> shownRows;

    void setFolder(const quor::ShellPath& folder);
    const quor::ShellPath& currentFolder() const { return wanted.folder; }
    void setFilter(const quor::String& patterns);
    void setListingKind(FileListKind kind);
    /// Lists the folder again.
    void refresh();
    bool isReading() const { return reading; }
    /// Shows the new path of a renamed file at once.
    void rename(const quor::String& path, const quor::String& newPath);
    /// Keeps all rows as they are, until `hold(false)` is called.
    void hold(bool keepsRows);

    void setColumns(std::vector<FileListColumn> newColumns);
    /// Returns nothing for a column that doesn't exist.
    std::optional<FileListColumn> columnKind(int column) const;

    /// Returns null for a row that doesn't exist.
    const FileListItem* itemAt(int row) const;
    /// Returns a selection of whole rows, in the order of the paths.
    quor::ModelSelection selectionOfPaths(const quor::StringList& paths) const;

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    quor::Variant getValue(const quor::ModelIndex& index, quor::ValueRole role) const override;
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& parent = {}) const override;

  private:
    using FileInfos = std::vector<std::pair<quor::String, quor::FileInfo>>;

    static FileInfos askFiles(const quor::StringList& paths, std::chrono::milliseconds patience,
                              const std::function<bool()>& isCancelled);
    void showItems(std::vector<FileListItem> newItems);
    void askNextFiles();
    void takeInfos(const FileInfos& infos);
    Icon iconOf(const FileListItem& item) const;

    const std::chrono::milliseconds patience;
    FileListRequest wanted;
    bool isHeld = false;
    bool reading = false;
    std::vector<FileListItem> items;
    std::vector<FileListColumn> columns = {FileListColumn::Name};
    mutable std::map<std::vector<quor::String>, Icon> icons; // by their names
    quor::DirectoryWatcher watcher;
    quor::SignalConnection watched;
    LatestRequest<FileListRequest, std::vector<FileListItem>> worker;
    LatestRequest<quor::StringList, FileInfos> fileWorker;
};

} // namespace qwx
