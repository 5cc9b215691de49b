#pragma once

#include <atomic>
#include <chrono>
#include <filesystem>
#include <map>
#include <mutex>
#include <set>
#include <vector>

namespace platform {

/// Tells when something changes in folders: files and folders that come, go or are written. A folder that
/// goes is waited for. One thread waits, any other may add and remove folders meanwhile. Folders are known by
/// numbers that are never used again.
class FolderWatch {
  public:
    enum class Depth { FolderAlone, WholeTree };

    /// Throws a `std::system_error` when the system has no more watches to give, as does `add`.
    FolderWatch();
    FolderWatch(const FolderWatch&) = delete;
    FolderWatch& operator=(const FolderWatch&) = delete;
    ~FolderWatch();

    /// A tree is looked through, and its new folders are watched as they come. Links in it aren't followed.
    /// The caller waits for a moment only: of a large tree, the thread that waits for changes looks through
    /// the rest, and then tells of a change, since it may have missed one.
    int add(const std::filesystem::path& folder, Depth depth);
    void remove(int number);

    /// Returns the folders in which something has changed, once a moment has passed in which nothing did, or
    /// after half a second of changes: a burst is one change. Returns none after `stop`.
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
        /// Of the folder, or while that is gone of the nearest one above it.
        int descriptor;
        bool isGone = false;
    };

    /// Folders below one that is watched, which aren't yet.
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
    std::mutex lock;                ///< of all below; nobody holds it for long
    std::map<int, Root> roots;      ///< by number
    std::map<int, Watched> watched; ///< by the system's number for the watch
    std::vector<Tree> trees;
    std::set<int> removed;
    int lastNumber = 0;
};

} // namespace platform
