#pragma once

#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

#include "logdata/channels/limits_task.h"

namespace qtr {

/// Finds the limits of channels in background threads. Channels with `wantsLimitsFirst` come first.
/// Thread-safe. The caller may hold any lock.
class LimitsScheduler {
  public:
    explicit LimitsScheduler(size_t mostThreads);
    ~LimitsScheduler();
    /// Returns the program's scheduler, which has up to two threads for each processor.
    static LimitsScheduler& instance();

    /// Queues the channel. Cancels an earlier task for the same channel.
    void enqueue(LogChannel& channel);
    void withdraw(const LogChannel& channel);
    /// Withdraws the channel, and waits until no thread reads it. The caller must not hold any lock, and must
    /// not be one of the scheduler's threads.
    void withdrawAndWait(const LogChannel& channel);
    /// Moves the channel to the front of the queue, if it is queued.
    void prioritise(const LogChannel& channel);
    /// True if a channel that meets the condition is queued or being read. The condition must not lock
    /// anything.
    bool isAnyPending(const std::function<bool(const LogChannel&)>& condition);
    /// Waits until nothing is queued or running.
    void waitUntilIdle();

  private:
    /// Destroy tasks only while the mutex isn't locked: they may hold the last reference to a channel.
    using Tasks = std::list<LimitThreadTask>;

    Tasks takeAndCancel(const LogChannel& channel);
    void dispatch();
    bool mayBegin() const;
    void work();

    const size_t mostThreads;
    std::mutex mutex;
    std::condition_variable changed;
    Tasks queued, running;
    std::unordered_map<const LogChannel*, Tasks::iterator> places; ///< the queued task of each channel
    std::vector<std::thread> threads;
    size_t busyThreads = 0;
    bool isEnding = false;
};

} // namespace qtr
