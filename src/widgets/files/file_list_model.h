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

/// What files of one kind have in common.
struct FileListType {
    quor::String name;
    std::vector<quor::String> iconNames; ///< of the desktop's theme, the first is the best
};

struct FileListItem {
    quor::String name;
    quor::String path;
    quor::String sortKey; ///< puts folders before files, and names in order whatever their case
    quor::FileInfo info;  ///< all zero for a link to nothing
    std::shared_ptr<const FileListType> type;
    bool isAsked = false; ///< until then, the folder alone has told of it
};

enum class FileListKind { Files = 0, Folders = 1, FoldersAndFiles = 2 };

struct FileListRequest {
    quor::ShellPath folder = {};
    quor::String filter =
        {}; ///< patterns with ";" between them, which files have to match; empty for all files
    FileListKind kind = FileListKind::FoldersAndFiles;
    /// For how long the files are asked before their names are told.
    std::chrono::milliseconds patience{100};
};

/// What is in a folder, by the sort keys and without hidden items. On a slow disk, only the first ones are
/// asked for more than their names. A folder that can't be read is empty. Any thread may ask; a cancelled
/// list is incomplete.
std::vector<FileListItem> listFiles(const FileListRequest& request,
                                    const std::function<bool()>& isCancelled = {});

enum class FileListColumn { Name = 0, Size = 1, Type = 2, Modified = 3, Created = 4, Accessed = 5 };

/// How a column looks before the user changes it.
struct FileListColumnStyle {
    const char* sampleText; ///< as wide as the column
    quor::Alignment alignment;
    quor::ModelSortMode firstSortOrder;
};
const FileListColumnStyle& styleOf(FileListColumn column);

/// The items of one folder, a row each. A worker lists them; until it has, the old rows stay. What a slow
/// disk tells of single files comes later. The list follows what happens in the folder. A rebuild of all rows
/// announces each new list.
class FileListModel final : public quor::Model {
  public:
    explicit FileListModel(std::chrono::milliseconds patience = FileListRequest().patience);

    /// Which rows the user sees: they are asked for first.
    std::function<std::vector<int>()> shownRows;

    void setFolder(const quor::ShellPath& folder);
    const quor::ShellPath& currentFolder() const { return wanted.folder; }
    void setFilter(const quor::String& patterns);
    void setListingKind(FileListKind kind);
    /// Lists the folder again.
    void refresh();
    /// Whether the folder hasn't answered yet.
    bool isReading() const { return reading; }
    /// Shows at once that a file has got another path in the folder.
    void rename(const quor::String& path, const quor::String& newPath);
    /// Keeps the rows as they are, whatever happens, until it is called with false.
    void hold(bool keepsRows);

    void setColumns(std::vector<FileListColumn> newColumns);
    /// Nothing for a column that doesn't exist.
    std::optional<FileListColumn> columnKind(int column) const;

    /// Null for a row that doesn't exist.
    const FileListItem* itemAt(int row) const;
    /// Whole rows, in the order of the paths. Those that aren't in the list are left out.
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
