#pragma once

#include <atomic>
#include <thread>

#include "framework/base/guarded_object.h"

namespace quor {

/// The base of long-lived worker threads. A worker can be started and stopped many times, but only by one
/// thread. An exception in `run` ends the program.
class Thread : public GuardedObject {
  public:
    Thread() = default;
    /// Derived classes that override `wake` must call `stop` in their own destructor.
    ~Thread() override;

    /// Starts the worker. If it is running, stops it first.
    void start();
    /// Stops the worker, and waits until `run` has returned.
    void stop();
    /// Asks `run` to return, but doesn't wait for it.
    void requestStop();
    void join();
    bool isRunning() const { return running; }

  private:
    /// Does the work. It must return soon after `isRunning` has become false.
    virtual void run() = 0;
    /// Wakes `run` if it is waiting.
    virtual void wake() {}

    std::thread thread;
    std::atomic<bool> running = false;
};

} // namespace quor
