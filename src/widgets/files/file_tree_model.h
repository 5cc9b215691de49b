#pragma once

#include <atomic>
#include <memory>
#include <vector>

#include "framework/models/tree_model.h"
#include "framework/services/shell_path.h"
#include "widgets/graphics/icon.h"

namespace qwx {

struct FileTreeFolder {
    FileTreeFolder() = default;
    explicit FileTreeFolder(const quor::ShellPath& path);

    quor::ShellPath path;
    quor::String name;
    Icon icon;
    Icon openIcon;
    bool isRead = false;    ///< true once the folders in it are known
    bool isWaiting = false; ///< true while it waits to be read
    bool isProbed = false;
};

/// Has one column with the name and the icon.
class FileTreeTraits : public quor::FieldTraitsColumns<FileTreeFolder> {
  public:
    FileTreeTraits();
};

/// The user's folders, from the top item down. A folder is read by a worker when a view first needs its
/// content. Until a folder has been read, it counts as having folders in it.
class FileTreeModel final : public quor::TTreeModel<FileTreeFolder, FileTreeTraits> {
  public:
    FileTreeModel();
    ~FileTreeModel() override;

    /// Emitted before and after the content of a folder changes.
    const quor::Signal<> readingFolder;
    const quor::Signal<> folderRead;

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    bool hasChildren(const quor::ModelIndex& index) const override;

    /// Reads all folders again that have been read before.
    void refresh();
    /// Does the same for one folder and those below it.
    void refresh(const quor::ModelIndex& index);

    /// Returns an invalid path for an index that doesn't exist.
    quor::ShellPath pathOf(const quor::ModelIndex& index) const;
    /// Returns the folder, or the nearest folder above it that the tree already has.
    quor::ModelIndex deepestLoadedNode(const quor::ShellPath& path) const;

  private:
    class ReadingQueue;

    void show(Node& folder, const std::vector<quor::ShellPath>& subFolders);
    void showSubFolders(Node& folder, const std::vector<quor::ShellPath>& subFolders);
    void startProbe();
    void continueProbe();
    void noteEmpty(const std::vector<bool>& areEmpty);

    const std::unique_ptr<ReadingQueue> queue;
    quor::RCPtr<Node> nextProbed;
    std::vector<quor::RCPtr<Node>> probed; // the folders that a worker is checking
    bool isProbing = false;
    const std::shared_ptr<std::atomic<bool>> isEnding = std::make_shared<std::atomic<bool>>(false);
};

} // namespace qwx
