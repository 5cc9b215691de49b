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

/// Tells the UI thread when something changes in folders: a file or folder comes, goes, or is written. All
/// functions belong on the UI thread. One thread watches all folders, from the first one on.
class DirectoryWatcher : public GuardedObject {
  public:
    using Depth = platform::FolderWatch::Depth;
    /// Gets the folder as it was first watched.
    using Callback = std::function<void(const String& folder)>;

    DirectoryWatcher() = default;
    ~DirectoryWatcher() override;

    /// Calls back after each burst of changes, until the receiver dies or the connection ends; also when the
    /// folder itself goes, and when it is back. A folder that can't be watched gives an empty connection.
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
    std::map<int, std::shared_ptr<Entry>> entries; ///< by the number that the folder has in `folders`
};

} // namespace quor
