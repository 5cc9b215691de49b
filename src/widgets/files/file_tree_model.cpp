/*
 * Fills a tree of folders in the background, so that views don't wait for a disk. Asking for the
 * rows of an unread folder queues it. The queue has one folder read at a time by a worker, and the
 * result is then merged into the tree between two signals. Each merge also starts a probe, which
 * checks unread folders in batches and marks those without subfolders as read, so that they no
 * longer count as having any. Workers get copies of paths and a shared stop flag, never nodes.
 */
#include "widgets/files/file_tree_model.h"

#include <algorithm>
#include <set>
#include <utility>

#include "framework/base/paths.h"
#include "framework/services/run_aside.h"
#include "platform/volumes.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/windows/app.h"

namespace qwx {

using quor::ModelIndex;
using quor::ShellPath;
using quor::ValueRole;

namespace {

// On other kinds of volumes the probe leaves a folder as it is, and it goes on counting as having
// folders until it is read.
bool isQuicklyRead(const ShellPath& folder) {
    const auto kind = platform::volumeKindAt(quor::toSystemPath(folder.getFileSystemPath()));
    return kind == platform::VolumeKind::Fixed || kind == platform::VolumeKind::Memory;
}

} // namespace

FileTreeFolder::FileTreeFolder(const ShellPath& path) : path(path) {
    name = path.getDisplayName();
    const quor::String iconName = path.getIconName();
    icon = desktopIcon(iconName);
    if (iconName == "folder") openIcon = desktopIcon("folder-open");
}

FileTreeTraits::FileTreeTraits() {
    Column& column = columns.emplace_back();
    column.textGetter = [](const FileTreeFolder& folder) { return folder.name; };
    column.flagsGetter = [](const FileTreeFolder&) { return quor::ModelFlag::ReadOnlyCell; };
    column.showsIcon = true;
    column.roleGetters[ValueRole::Icon] = [](const FileTreeFolder& folder) { return toVariant(folder.icon); };
    column.roleGetters[ValueRole::ActiveIcon] = [](const FileTreeFolder& folder) {
        return toVariant(folder.openIcon);
    };
}

/// The folders that wait to be read, the last requested one at the end.
class FileTreeModel::ReadingQueue : public quor::GuardedObject {
  public:
    explicit ReadingQueue(FileTreeModel& model) : model(model) {}

    void add(Node* folder) {
        // Views repeat their requests until a folder is read. Only later requests mean that it has changed.
        if (folder == reading.get()) isOutdated |= folder->value.isRead;
        // The flag stays set until `show`, so a folder is queued or being read at most once.
        if (std::exchange(folder->value.isWaiting, true)) return;
        folders.emplace_back(folder);
        schedule();
    }

  private:
    void schedule() {
        // Nothing is posted during a reading, as `show` schedules the next one. With one call
        // posted at a time, `readNewest` never finds the queue empty.
        if (!reading && !std::exchange(isScheduled, true))
            App::postToMainThread(this, [this] { readNewest(); });
    }

    void readNewest() {
        isScheduled = false;
        reading = folders.back();
        folders.pop_back();
        quor::runAside(
            this,
            [path = reading->value.path, isEnding = model.isEnding] {
                return path.getSubFolders([&] { return isEnding->load(); });
            },
            [this](const std::vector<ShellPath>& subFolders) { show(subFolders); });
    }

    void show(const std::vector<ShellPath>& subFolders) {
        // `reading` and `isWaiting` are cleared first. Otherwise `add` couldn't queue the folder
        // again when its result is outdated.
        const quor::RCPtr<Node> folder = std::exchange(reading, nullptr);
        folder->value.isWaiting = false;
        if (std::exchange(isOutdated, false)) return add(folder.get());
        // Comes before `model.show`, whose signals may end the model and this queue with it.
        if (!folders.empty()) schedule();
        // A folder removed from the tree while it waited is kept alive by its pointer, but its
        // result is dropped.
        if (folder->isInside(model.root())) model.show(*folder, subFolders);
    }

    FileTreeModel& model;
    std::vector<quor::RCPtr<Node>> folders;
    quor::RCPtr<Node> reading;
    bool isOutdated = false; // true if the folder that is being read has changed
    bool isScheduled = false;
};

FileTreeModel::FileTreeModel() : queue(std::make_unique<ReadingQueue>(*this)) {
    root()->appendChild(FileTreeFolder(ShellPath::top()));
}

// Workers share ownership of the flag, so they can still read it once the model is gone, and stop
// early.
FileTreeModel::~FileTreeModel() {
    *isEnding = true;
}

// Returns the present count at once, which is 0 for a folder never read. Its rows are announced
// when the reading is done.
int FileTreeModel::rowCount(const ModelIndex& parent) const {
    Node* const folder = parent.isNull() ? nullptr : nodeOf(parent);
    if (folder && !folder->value.isRead) queue->add(folder);
    return TTreeModel::rowCount(parent);
}

bool FileTreeModel::hasChildren(const ModelIndex& index) const {
    if (index.isNull()) return true;
    const Node* const folder = nodeOf(index);
    return folder && (!folder->value.isRead || folder->childCount() > 0);
}

ShellPath FileTreeModel::pathOf(const ModelIndex& index) const {
    const Node* const folder = nodeOf(index);
    return folder ? folder->value.path : ShellPath();
}

// Follows the path down from the top item. For A, B, C with B still unread, A and B are found, but
// B has no child to match C, so B is returned.
ModelIndex FileTreeModel::deepestLoadedNode(const ShellPath& path) const {
    const Node* folder = root()->child(0);
    for (const ShellPath& crumb : path.getBreadCrumbs()) {
        int row = 0;
        while (row < folder->childCount() && folder->child(row)->value.path != crumb) ++row;
        if (row == folder->childCount()) break;
        folder = folder->child(row);
    }
    return indexOfNode(folder);
}

// Reading folders.

void FileTreeModel::refresh() {
    refresh(indexOfNode(root()->child(0)));
}

void FileTreeModel::refresh(const ModelIndex& index) {
    Node* const folder = nodeOf(index);
    // A refresh goes down one level per reading, as `show` calls this for the children. Unread
    // folders are left until a view needs them.
    if (folder && folder->value.isRead) queue->add(folder);
}

void FileTreeModel::show(Node& folder, const std::vector<ShellPath>& subFolders) {
    const quor::Guard guard(this);
    readingFolder.emit();
    // Set before rows are announced, as a view may then call `rowCount`, which would queue the
    // folder again.
    folder.value.isRead = true;
    showSubFolders(folder, subFolders);
    // This includes folders that the probe marked as read because they were empty. They may have
    // content by now.
    for (int row = 0; row < folder.childCount(); ++row) refresh(indexOfNode(folder.child(row)));
    notifyChanged();
    // Receivers may have destroyed the model, so it is checked before each further use.
    if (guard.isAlive()) folderRead.emit();
    if (guard.isAlive()) startProbe();
}

/// Updates the folders in a folder. Folders that still exist keep their nodes.
void FileTreeModel::showSubFolders(Node& folder, const std::vector<ShellPath>& subFolders) {
    std::set<quor::String> existing;
    for (const ShellPath& subFolder : subFolders) existing.insert(subFolder.getFileSystemPath());
    // Goes backwards, so that a removal doesn't shift the rows still to be visited.
    for (int row = folder.childCount() - 1; row >= 0; --row) {
        const ShellPath& path = folder.child(row)->value.path;
        if (!existing.contains(path.getFileSystemPath())) removeNode(folder.child(row));
    }

    const int count = int(subFolders.size());
    const auto isShown = [&](int row) {
        return row < folder.childCount() && folder.child(row)->value.path == subFolders[row];
    };
    // Rows before `row` already match the new list. With A, C shown and A, B, C read, row 0
    // matches, B is inserted at row 1, and C then matches at row 2. Neighbouring new rows are
    // announced as one block.
    for (int row = 0; row < count; ++row) {
        const int first = row;
        for (; row < count && !isShown(row); ++row)
            folder.insertChild(row, new Node(FileTreeFolder(subFolders[row])));
        if (row > first) announceRowsInserted(indexOfNode(&folder), first, row - 1);
    }
    // If the order of the folders has changed, old nodes are left at the end.
    while (folder.childCount() > count) removeNode(folder.child(count));
}

// Finding folders that have no folders in them.

void FileTreeModel::startProbe() {
    // Starts at the top again to reach new folders. A probe under way takes its next batch from
    // here, so no second one is posted.
    nextProbed = root()->child(0);
    if (!std::exchange(isProbing, true)) App::postToMainThread(this, [this] { continueProbe(); });
}

void FileTreeModel::continueProbe() {
    // With 70 folders to check, the batches have 32, 32 and 6 folders. A fourth, empty one ends
    // the probe.
    constexpr size_t mostFolders = 32;
    std::vector<ShellPath> paths;
    probed.clear();
    for (; nextProbed && probed.size() < mostFolders; nextProbed = nextProbed->next()) {
        FileTreeFolder& folder = nextProbed->value;
        // Each node is checked once at most, whatever the answer was.
        if (folder.isRead || std::exchange(folder.isProbed, true)) continue;
        probed.push_back(nextProbed);
        paths.push_back(folder.path);
    }
    isProbing = !probed.empty();
    if (!isProbing) return;
    quor::runAside(
        this,
        [paths = std::move(paths), isEnding = isEnding] {
            std::vector<bool> areEmpty;
            // Gives one answer per path even when the model is ending, as `noteEmpty` matches them
            // to `probed` by position.
            for (const ShellPath& path : paths)
                areEmpty.push_back(!*isEnding && isQuicklyRead(path) && !path.hasSubFolders());
            return areEmpty;
        },
        [this](const std::vector<bool>& areEmpty) { noteEmpty(areEmpty); });
}

void FileTreeModel::noteEmpty(const std::vector<bool>& areEmpty) {
    bool hasChanged = false;
    // A folder that has been read in the meantime doesn't count as changed.
    for (size_t index = 0; index < probed.size(); ++index)
        if (areEmpty[index]) hasChanged |= !std::exchange(probed[index]->value.isRead, true);
    const quor::Guard guard(this);
    if (hasChanged) {
        readingFolder.emit();
        notifyChanged();
        // Lets `FileTreeGrid` continue a search that has come to one of these folders.
        if (guard.isAlive()) folderRead.emit();
    }
    if (guard.isAlive()) continueProbe();
}

} // namespace qwx
