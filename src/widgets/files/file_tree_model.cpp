#include "widgets/files/file_tree_model.h"

#include <algorithm>
#include <chrono>
#include <set>
#include <utility>

#include <wx/utils.h>

#include "framework/base/paths.h"
#include "framework/services/timer_service.h"
#include "platform/volumes.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/windows/app.h"

namespace qwx {

using quor::ModelIndex;
using quor::ShellPath;
using quor::ValueRole;

namespace {

/// Whether a look into the folder is quick: no other machine has to answer, and no drive to start up.
bool isQuicklyRead(const ShellPath& folder) {
    const auto kind = platform::volumeKindAt(quor::toSystemPath(folder.getFileSystemPath()));
    return kind == platform::VolumeKind::Fixed || kind == platform::VolumeKind::Memory;
}

/// Answers whether the folder turned out to have no others in it.
bool probe(FileTreeFolder& folder) {
    if (folder.isRead || std::exchange(folder.isProbed, true)) return false;
    folder.isRead = isQuicklyRead(folder.path) && !folder.path.hasSubFolders();
    return folder.isRead;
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

/// The folders that wait to be read, in the order in which somebody asked for them.
class FileTreeModel::ReadingQueue : public quor::GuardedObject {
  public:
    explicit ReadingQueue(FileTreeModel& model) : model(model) {}

    void add(Node* folder) {
        if (std::exchange(folder->value.isWaiting, true)) return;
        folders.emplace_back(folder);
        schedule();
    }

  private:
    void schedule() {
        if (std::exchange(isScheduled, true)) return;
        App::postToMainThread(this, [this] { readNewest(); });
    }

    void readNewest() {
        isScheduled = false;
        const quor::RCPtr<Node> folder = folders.back();
        folders.pop_back();
        if (!folders.empty()) schedule();
        folder->value.isWaiting = false;
        if (folder->isInside(model.root())) model.read(*folder);
    }

    FileTreeModel& model;
    std::vector<quor::RCPtr<Node>> folders;
    bool isScheduled = false;
};

FileTreeModel::FileTreeModel() : queue(std::make_unique<ReadingQueue>(*this)) {
    root()->appendChild(FileTreeFolder(ShellPath::top()));
}

FileTreeModel::~FileTreeModel() = default;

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

// Reading.

void FileTreeModel::refresh() {
    refresh(indexOfNode(root()->child(0)));
}

void FileTreeModel::refresh(const ModelIndex& index) {
    Node* const folder = nodeOf(index);
    if (folder && folder->value.isRead) queue->add(folder);
}

void FileTreeModel::read(Node& folder) {
    const wxBusyCursor busy;
    const quor::Guard guard(this);
    readingFolder.emit();
    folder.value.isRead = true;
    showSubFolders(folder, folder.value.path.getSubFolders());
    for (int row = 0; row < folder.childCount(); ++row) refresh(indexOfNode(folder.child(row)));
    notifyChanged();
    if (guard.isAlive()) folderRead.emit();
    if (guard.isAlive()) startProbe();
}

/// Folders that are still there keep what is known of them.
void FileTreeModel::showSubFolders(Node& folder, const std::vector<ShellPath>& subFolders) {
    std::set<quor::String> existing;
    for (const ShellPath& subFolder : subFolders) existing.insert(subFolder.getFileSystemPath());
    for (int row = folder.childCount() - 1; row >= 0; --row) {
        const ShellPath& path = folder.child(row)->value.path;
        if (!existing.contains(path.getFileSystemPath())) removeNode(folder.child(row));
    }

    const int count = int(subFolders.size());
    const auto isShown = [&](int row) {
        return row < folder.childCount() && folder.child(row)->value.path == subFolders[row];
    };
    for (int row = 0; row < count; ++row) {
        const int first = row;
        for (; row < count && !isShown(row); ++row)
            folder.insertChild(row, new Node(FileTreeFolder(subFolders[row])));
        if (row > first) announceRowsInserted(indexOfNode(&folder), first, row - 1);
    }
    while (folder.childCount() > count) removeNode(folder.child(count)); // places may change their order
}

// Finding out which folders have no others in them.

void FileTreeModel::startProbe() {
    const bool isRunning = bool(nextProbed);
    nextProbed = root()->child(0);
    if (!isRunning) App::postToMainThread(this, [this] { continueProbe(); });
}

/// Looks into some folders, for as long as nobody notices.
void FileTreeModel::continueProbe() {
    using Clock = std::chrono::steady_clock;
    constexpr int mostFolders = 32;
    const auto end = Clock::now() + std::chrono::milliseconds(2);
    bool hasChanged = false;
    for (int count = 0; nextProbed && count < mostFolders && Clock::now() < end; ++count) {
        hasChanged |= probe(nextProbed->value);
        nextProbed = nextProbed->next();
    }
    const quor::Guard guard(this);
    if (hasChanged) notifyChanged();
    if (!guard.isAlive() || !nextProbed) return;
    // What is posted would run at once, before any input or painting.
    const auto timer = quor::TimerService::instance().singleShot(std::chrono::milliseconds(1));
    timer->fired.connect(this, &FileTreeModel::continueProbe);
}

} // namespace qwx
