#pragma once

#include <condition_variable>
#include <list>
#include <mutex>
#include <thread>
#include <unordered_map>
#include <vector>

#include "logdata/channels/limits_task.h"

namespace qtr {

/// Finds the limits of channels in the background, on threads that are made as they are needed. While a
/// channel that `wantsLimitsFirst` is read, no ordinary one begins. Any thread may call, with any lock.
class LimitsScheduler {
  public:
    explicit LimitsScheduler(size_t mostThreads);
    ~LimitsScheduler();
    /// It has two threads for each processor.
    static LimitsScheduler& instance();

    /// In place of what was queued or begun for the channel.
    void enqueue(LogChannel& channel);
    void withdraw(const LogChannel& channel);
    /// Returns once no thread reads it. The caller holds no lock, and is none of those threads.
    void withdrawAndWait(const LogChannel& channel);
    /// Moves it to the front, if it is queued.
    void prioritise(const LogChannel& channel);
    /// Whether a channel of which the condition holds is queued or read. The condition takes no lock.
    bool isAnyPending(const std::function<bool(const LogChannel&)>& condition);
    /// Returns once nothing is queued or running.
    void waitUntilIdle();

  private:
    /// Tasks die outside of the lock: their channels may take a data source along.
    using Tasks = std::list<LimitThreadTask>;

    Tasks takeAndCancel(const LogChannel& channel);
    void dispatch();
    bool mayBegin() const;
    void work();

    const size_t mostThreads;
    std::mutex mutex;
    std::condition_variable changed;
    Tasks queued, running;
    std::unordered_map<const LogChannel*, Tasks::iterator> places; ///< in the queue
    std::vector<std::thread> threads;
    size_t busyThreads = 0;
    bool isEnding = false;
};

} // namespace qtr
