#pragma once

#include <atomic>
#include <chrono>
#include <filesystem>
#include <map>
#include <mutex>
#include <set>
#include <vector>

namespace platform {

/// Watches folders, and reports when files or folders in them are added, removed or written. A folder that
/// was deleted is watched again once it exists. One thread waits for changes, while any other may add and
/// remove folders. Each watched folder has a number, which is never used again.
class FolderWatch {
  public:
    enum class Depth { FolderAlone, WholeTree };

    /// Throws a `std::system_error` if the system refuses, as does `add`.
    FolderWatch();
    FolderWatch(const FolderWatch&) = delete;
    FolderWatch& operator=(const FolderWatch&) = delete;
    ~FolderWatch();

    /// Watches a folder, and returns its number. For a whole tree, also watches all folders below, but no
    /// links. The thread that waits for changes adds the rest of a large tree, and then reports a change.
    int add(const std::filesystem::path& folder, Depth depth);
    void remove(int number);

    /// Waits for changes, and returns the numbers of the folders that have changed. Many changes in a row are
    /// reported together. Returns nothing after `stop`.
    std::vector<int> wait();
    void stop();

  private:
    struct Watched {
        std::filesystem::path folder;
        std::set<int> numbers;
    };
    struct Root {
        std::filesystem::path folder;
        Depth depth;
        /// The watch of the folder. If the folder is gone, the watch of the nearest existing folder above it.
        int descriptor;
        bool isGone = false;
    };

    /// Folders that still have to be watched, below a folder that is watched already.
    struct Tree {
        Tree(const std::filesystem::path& folder, int number);

        int number;
        std::filesystem::recursive_directory_iterator next;
    };
    using Clock = std::chrono::steady_clock;

    bool waitForInput(int milliseconds);
    void readEvents(std::set<int>& changed);
    void handle(int descriptor, unsigned mask, const char* name, std::set<int>& changed);
    int watchFolder(const std::filesystem::path& folder, int number);
    bool watchTree(Tree& tree, Clock::time_point end);
    void watchTrees(std::set<int>& changed);
    int watchNearest(const std::filesystem::path& folder, int number);
    bool follow(int number, Root& root);
    void unwatch(const std::set<int>& numbers);
    void unwatchTree(const std::filesystem::path& folder, std::set<int>& changed);
    std::vector<int> followAll(const std::set<int>& numbers);

    const int events;
    const int waker; ///< wakes the thread that waits
    std::atomic<bool> isStopped = false;
    std::mutex lock;                ///< protects all members below; only held for short times
    std::map<int, Root> roots;      ///< by number
    std::map<int, Watched> watched; ///< by the system's number for the watch
    std::vector<Tree> trees;
    std::set<int> removed;
    int lastNumber = 0;
};

} // namespace platform
