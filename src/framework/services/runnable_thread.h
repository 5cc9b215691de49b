#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

#include "framework/services/thread.h"

namespace quor {

/// A thread that runs jobs one after another, in the order in which they were added. When it stops, it drops
/// the jobs that haven't begun.
class RunnableThread : public Thread {
  public:
    using Runnable = std::function<void()>;

    ~RunnableThread() override { stop(); }

    void add(Runnable job);
    void discardPending();
    /// Waits until no job is waiting or running.
    void waitUntilIdle();

  private:
    void run() override;
    void wake() override;

    std::mutex lock;
    std::condition_variable changed;
    std::deque<Runnable> pending;
    bool isBusy = false;
};

} // namespace quor
