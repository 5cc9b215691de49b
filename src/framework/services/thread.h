#pragma once

#include <atomic>
#include <thread>

#include "framework/base/guarded_object.h"

namespace quor {

/// The base of every long-lived worker. One thread, as a rule the owner's, starts and stops it, as often as
/// it likes. What `run` throws ends the program.
class Thread : public GuardedObject {
  public:
    Thread() = default;
    /// Joins, but can't wake any more: a class whose `run` may wait calls `stop` in its own destructor.
    ~Thread() override;

    /// Ends an earlier run first.
    void start();
    /// Returns once `run` has.
    void stop();
    /// Asks `run` to return, and doesn't wait for that.
    void requestStop();
    void join();
    bool isRunning() const { return running; }

  private:
    /// The work. It returns soon after `isRunning` has become false.
    virtual void run() = 0;
    /// Ends whatever `run` is waiting for, and never waits itself. Also called when nothing runs.
    virtual void wake() {}

    std::thread thread;
    std::atomic<bool> running = false;
};

} // namespace quor
