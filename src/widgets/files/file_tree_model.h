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
    bool isRead = false;    ///< the folders in it are known
    bool isWaiting = false; ///< to be read, perhaps once more
    bool isProbed = false;
};

/// One column: the name with the icon.
class FileTreeTraits : public quor::FieldTraitsColumns<FileTreeFolder> {
  public:
    FileTreeTraits();
};

/// The user's folders from the top item down. A worker reads what is in a folder once a view has asked: one
/// folder after the other, the last one that was asked for first. Until then, a folder counts as one that has
/// others in it. Those that have none are found out little by little.
class FileTreeModel final : public quor::TTreeModel<FileTreeFolder, FileTreeTraits> {
  public:
    FileTreeModel();
    ~FileTreeModel() override;

    /// Stand around each reading of a folder, in which rows come, go and change their places.
    const quor::Signal<> readingFolder;
    const quor::Signal<> folderRead;

    int rowCount(const quor::ModelIndex& parent = {}) const override;
    bool hasChildren(const quor::ModelIndex& index) const override;

    /// Reads all folders again that have been read.
    void refresh();
    /// The same for one of them and those below it.
    void refresh(const quor::ModelIndex& index);

    /// Invalid for an index that doesn't exist.
    quor::ShellPath pathOf(const quor::ModelIndex& index) const;
    /// The folder itself, or the nearest one above it that the tree knows by now.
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
    std::vector<quor::RCPtr<Node>> probed; // into which a worker looks now
    bool isProbing = false;
    const std::shared_ptr<std::atomic<bool>> isEnding = std::make_shared<std::atomic<bool>>(false);
};

} // namespace qwx
