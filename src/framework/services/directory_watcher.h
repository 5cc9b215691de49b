#pragma once

#include <functional>
#include <map>
#include <memory>
#include <thread>
#include <vector>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "platform/folder_watch.h"

namespace quor {

/// Notifies the UI thread when something in the watched folders is created, removed or written. Call all
/// functions on the UI thread.
class DirectoryWatcher : public GuardedObject {
  public:
    using Depth = platform::FolderWatch::Depth;
    /// Called with the path of the folder, as it was passed to `watch`.
    using Callback = std::function<void(const String& folder)>;

    DirectoryWatcher() = default;
    ~DirectoryWatcher() override;

    /// Calls back after each burst of changes, until the receiver is destroyed or the connection is closed.
    /// Returns an empty connection if the folder can't be watched.
    SignalConnection watch(const String& folder, const GuardedObject* receiver, Callback callback,
                           Depth depth = Depth::WholeTree);

  private:
    struct Entry {
        String folder;
        Depth depth = Depth::WholeTree;
        Signal<const String&> changed;
        std::vector<SignalConnection> connections;
    };

    void start();
    int numberOf(const String& folder, Depth depth);
    void notify(int number);
    void dropUnused();

    std::unique_ptr<platform::FolderWatch> folders;
    std::thread worker;
    std::map<int, std::shared_ptr<Entry>> entries; ///< by the number of the folder in `folders`
};

} // namespace quor
