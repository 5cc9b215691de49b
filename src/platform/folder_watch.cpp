#include "platform/folder_watch.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <system_error>
#include <utility>

namespace platform {

namespace {

constexpr unsigned watchedEvents = IN_ATTRIB | IN_CREATE | IN_DELETE | IN_DELETE_SELF | IN_MODIFY |
                                   IN_MOVED_FROM | IN_MOVED_TO | IN_MOVE_SELF | IN_ONLYDIR | IN_EXCL_UNLINK;

int orThrow(int result) {
    if (result < 0) throw std::system_error(errno, std::generic_category());
    return result;
}

bool isWithin(const std::filesystem::path& folder, const std::filesystem::path& path) {
    return std::mismatch(folder.begin(), folder.end(), path.begin(), path.end()).first == folder.end();
}

} // namespace

FolderWatch::FolderWatch()
    : events(orThrow(inotify_init1(IN_CLOEXEC | IN_NONBLOCK))),
      waker(orThrow(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))) {}

FolderWatch::~FolderWatch() {
    close(waker);
    close(events);
}

int FolderWatch::add(const std::filesystem::path& folder, Depth depth) {
    constexpr auto unnoticed = std::chrono::milliseconds(30);
    int number = 0;
    {
        const std::scoped_lock guard(lock);
        const int descriptor = orThrow(watchFolder(folder, lastNumber + 1));
        number = ++lastNumber;
        roots.emplace(number, Root{folder, depth, descriptor});
    }
    if (depth == Depth::FolderAlone) return number;
    if (Tree tree(folder, number); !watchTree(tree, Clock::now() + unnoticed)) {
        const std::scoped_lock guard(lock);
        trees.push_back(std::move(tree));
        eventfd_write(waker, 1);
    }
    return number;
}

void FolderWatch::remove(int number) {
    const std::scoped_lock guard(lock);
    roots.erase(number);
    removed.insert(number); // `wait` ends the watches, as there may be thousands
    eventfd_write(waker, 1);
}

void FolderWatch::stop() {
    isStopped = true;
    eventfd_write(waker, 1);
}

std::vector<int> FolderWatch::wait() {
    constexpr int forEver = -1, quietTime = 50; // milliseconds
    constexpr auto longestBurst = std::chrono::milliseconds(500);
    for (;;) {
        if (!waitForInput(forEver)) return {};
        std::set<int> changed;
        const auto end = Clock::now() + longestBurst;
        do {
            readEvents(changed);
            watchTrees(changed);
        } while (waitForInput(quietTime) && Clock::now() < end);
        if (isStopped) return {};
        std::vector<int> present = followAll(changed);
        watchTrees(changed); // watches folders that exist again
        if (!present.empty()) return present;
    }
}

/// Waits for input. Returns false if the time is over, or after `stop`.
bool FolderWatch::waitForInput(int milliseconds) {
    pollfd inputs[] = {{events, POLLIN, 0}, {waker, POLLIN, 0}};
    int ready = 0;
    do ready = poll(inputs, std::size(inputs), milliseconds);
    while (ready < 0 && errno == EINTR);
    eventfd_t calls = 0;
    if (ready > 0 && inputs[1].revents != 0 && !isStopped) eventfd_read(waker, &calls);
    return ready > 0 && !isStopped;
}

void FolderWatch::readEvents(std::set<int>& changed) {
    alignas(inotify_event) char buffer[64 * 1024];
    const ssize_t length = read(events, buffer, sizeof buffer);
    const std::scoped_lock guard(lock);
    for (ssize_t at = 0; at < length;) {
        const auto& event = *reinterpret_cast<const inotify_event*>(buffer + at);
        handle(event.wd, event.mask, event.len > 0 ? event.name : "", changed);
        at += ssize_t(sizeof event + event.len);
    }
}

void FolderWatch::handle(int descriptor, unsigned mask, const char* name, std::set<int>& changed) {
    if (mask & IN_Q_OVERFLOW) {
        // Events were lost, and one of them may have reported a new folder.
        for (const auto& [number, root] : roots) {
            changed.insert(number);
            if (root.depth == Depth::WholeTree) trees.emplace_back(root.folder, number);
        }
        return;
    }
    const auto found = watched.find(descriptor);
    if (found == watched.end()) return;
    const Watched affected = found->second;
    changed.insert(affected.numbers.begin(), affected.numbers.end());
    if (mask & IN_IGNORED) watched.erase(found);
    if (!(mask & IN_ISDIR) || !*name) return;

    const std::filesystem::path folder = affected.folder / name;
    if (mask & IN_MOVED_FROM) unwatchTree(folder, changed);
    if (!(mask & (IN_CREATE | IN_MOVED_TO))) return;
    for (const int number : affected.numbers) {
        const auto root = roots.find(number);
        if (root == roots.end() || root->second.isGone || root->second.depth != Depth::WholeTree) continue;
        watchFolder(folder, number);
        trees.emplace_back(folder, number);
    }
}

/// Watches a folder, and returns the system's number for the watch; below 0 if the system refuses.
int FolderWatch::watchFolder(const std::filesystem::path& folder, int number) {
    const int descriptor = inotify_add_watch(events, folder.c_str(), watchedEvents);
    if (descriptor < 0) return descriptor;
    Watched& entry = watched[descriptor];
    entry.folder = folder;
    entry.numbers.insert(number);
    return descriptor;
}

FolderWatch::Tree::Tree(const std::filesystem::path& folder, int number) : number(number) {
    std::error_code isGone;
    constexpr auto options = std::filesystem::directory_options::skip_permission_denied;
    next = std::filesystem::recursive_directory_iterator(folder, options, isGone);
}

/// Watches the folders of a tree. Returns false if the time wasn't enough for all.
bool FolderWatch::watchTree(Tree& tree, Clock::time_point end) {
    std::error_code error;
    for (; !error && tree.next != std::filesystem::recursive_directory_iterator();
         tree.next.increment(error)) {
        if (Clock::now() > end) return false;
        std::error_code unknown;
        if (tree.next->symlink_status(unknown).type() != std::filesystem::file_type::directory) continue;
        const std::scoped_lock guard(lock);
        if (isStopped || !roots.contains(tree.number)) break;
        watchFolder(tree.next->path(), tree.number);
    }
    return true;
}

/// Ends the watches of removed folders, and watches the trees that are still unwatched. `add` and `remove`
/// leave this to the waiting thread, since it may take long.
void FolderWatch::watchTrees(std::set<int>& changed) {
    std::unique_lock guard(lock);
    unwatch(std::exchange(removed, {}));
    while (!trees.empty()) {
        std::vector<Tree> found = std::exchange(trees, {});
        guard.unlock();
        for (Tree& tree : found) {
            watchTree(tree, Clock::time_point::max());
            changed.insert(tree.number);
        }
        guard.lock();
    }
}

/// Watches a folder, or the nearest one above it that exists.
int FolderWatch::watchNearest(const std::filesystem::path& folder, int number) {
    const auto nearest = [&] {
        std::filesystem::path existing = folder;
        std::error_code unknown;
        while (existing.has_relative_path() && !std::filesystem::is_directory(existing, unknown))
            existing = existing.parent_path();
        return existing;
    };
    // Looks again after each new watch, since the watch doesn't report a folder that was made just before it.
    for (std::filesystem::path watchedFolder = nearest();;) {
        const int descriptor = watchFolder(watchedFolder, number);
        const std::filesystem::path now = nearest();
        if (now == watchedFolder) return descriptor;
        watchedFolder = now;
    }
}

/// Adapts the watches to a folder that was deleted or made again. Returns false if the folder was gone and
/// still is.
bool FolderWatch::follow(int number, Root& root) {
    std::error_code unknown;
    const int descriptor = watchNearest(root.folder, number);
    const bool wasGone = std::exchange(root.isGone, !std::filesystem::is_directory(root.folder, unknown));
    if (descriptor != root.descriptor) {
        unwatch({number});
        root.descriptor = watchNearest(root.folder, number);
        if (root.depth == Depth::WholeTree) trees.emplace_back(root.folder, number);
    }
    return !wasGone || !root.isGone;
}

void FolderWatch::unwatch(const std::set<int>& numbers) {
    if (numbers.empty()) return;
    for (auto entry = watched.begin(); entry != watched.end();) {
        const size_t count =
            std::erase_if(entry->second.numbers, [&](int number) { return numbers.contains(number); });
        const bool isLast = count > 0 && entry->second.numbers.empty();
        if (isLast) inotify_rm_watch(events, entry->first);
        entry = isLast ? watched.erase(entry) : std::next(entry);
    }
}

/// Ends the watches in a folder that was moved away, since they would report changes at its new place.
void FolderWatch::unwatchTree(const std::filesystem::path& folder, std::set<int>& changed) {
    for (auto entry = watched.begin(); entry != watched.end();) {
        const bool isInside = isWithin(folder, entry->second.folder);
        if (isInside) {
            changed.insert(entry->second.numbers.begin(), entry->second.numbers.end());
            inotify_rm_watch(events, entry->first);
        }
        entry = isInside ? watched.erase(entry) : std::next(entry);
    }
}

std::vector<int> FolderWatch::followAll(const std::set<int>& numbers) {
    const std::scoped_lock guard(lock);
    std::vector<int> changed;
    for (const int number : numbers) {
        const auto root = roots.find(number);
        if (root != roots.end() && follow(number, root->second)) changed.push_back(number);
    }
    return changed;
}

} // namespace platform
