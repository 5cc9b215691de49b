/*
 * Tells receivers on the UI thread when a watched folder changes. A worker thread, started by the
 * first `watch`, waits for changes and collects the folders' numbers in a `Changes` object, which
 * the two threads share under a lock. A posted message then takes the numbers out and notifies the
 * receivers of each folder. Entries are touched only on the UI thread and need no lock; one is
 * dropped when its last connection is gone.
 */
#include "framework/services/directory_watcher.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <system_error>
#include <utility>

#include "framework/base/message_delegate_server.h"
#include "framework/base/paths.h"

namespace quor {

namespace {

/// The folders that have changed since the UI thread last looked.
class Changes {
  public:
    /// Returns true if these are the first changes since the last `takeAll`.
    bool add(const std::vector<int>& changed) {
        // Testing and inserting under one lock ensures that each batch has exactly one first
        // change, and so one message.
        const std::scoped_lock guard(lock);
        const bool isFirst = numbers.empty();
        numbers.insert(changed.begin(), changed.end());
        return isFirst;
    }

    std::set<int> takeAll() {
        const std::scoped_lock guard(lock);
        return std::exchange(numbers, {});
    }

  private:
    std::mutex lock;
    std::set<int> numbers;
};

} // namespace

DirectoryWatcher::~DirectoryWatcher() {
    if (!worker.joinable()) return;
    // The worker uses `folders` by reference, so it has to be woken and joined before the members
    // are destroyed.
    folders->stop();
    worker.join();
}

SignalConnection DirectoryWatcher::watch(const String& folder, const GuardedObject* receiver,
                                         Callback callback, Depth depth) {
    try {
        start();
        Entry& entry = *entries.at(numberOf(folder, depth));
        entry.connections.push_back(entry.changed.connect(receiver, std::move(callback)));
        // This has to follow the connecting, since a new entry without a connection would be
        // dropped at once.
        dropUnused();
        return entry.connections.back();
    } catch (const std::system_error&) {
        return {};
    }
}

void DirectoryWatcher::start() {
    if (worker.joinable()) return;
    folders = std::make_unique<platform::FolderWatch>();
    worker = std::thread([watcher = GuardedPtr<DirectoryWatcher>(this), &folders = *folders] {
        // Shared with the posted messages, which may run after the worker has ended.
        const auto waiting = std::make_shared<Changes>();
        for (auto changed = folders.wait(); !changed.empty(); changed = folders.wait()) {
            // A message is already on its way and will take these numbers too. If 3 changes, and
            // then 3 and 5 before the UI thread gets to it, one message reports 3 and 5 once each.
            if (!waiting->add(changed)) continue;
            MessageDelegateServer::instance().post([watcher, waiting] {
                // The watcher is checked again for each number, because a callback may have
                // destroyed it.
                for (const int number : waiting->takeAll())
                    if (watcher) watcher->notify(number);
            });
        }
    });
}

int DirectoryWatcher::numberOf(const String& folder, Depth depth) {
    // Receivers of the same folder and depth share one entry. The same folder with another depth
    // gets its own.
    const auto known = std::find_if(entries.begin(), entries.end(), [&](const auto& numbered) {
        return numbered.second->folder == folder && numbered.second->depth == depth;
    });
    if (known != entries.end()) return known->first;
    const int number = folders->add(toSystemPath(folder), depth);
    const auto entry = std::make_shared<Entry>();
    entry->folder = folder;
    entry->depth = depth;
    entries.emplace(number, entry);
    return number;
}

void DirectoryWatcher::notify(int number) {
    const auto found = entries.find(number);
    // The entry may have been dropped between the change and this message.
    if (found == entries.end()) return;
    // A callback may watch other folders, or destroy this object.
    const std::shared_ptr<Entry> entry = found->second;
    // After the callbacks, members may be used only if this object still exists.
    const Guard self(this);
    entry->changed.emit(entry->folder);
    if (self.isAlive()) dropUnused();
}

void DirectoryWatcher::dropUnused() {
    // Receivers needn't report that they disconnect: their dead connections are found here, and a
    // folder left without any is no longer watched.
    std::erase_if(entries, [this](const auto& numbered) {
        auto& connections = numbered.second->connections;
        std::erase_if(connections,
                      [](const SignalConnection& connection) { return !connection.isConnected(); });
        if (connections.empty()) folders->remove(numbered.first);
        return connections.empty();
    });
}

} // namespace quor
