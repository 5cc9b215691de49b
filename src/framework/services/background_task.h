#pragma once

#include <atomic>
#include <exception>
#include <functional>
#include <memory>

#include "framework/base/guarded_object.h"
#include "framework/base/log.h"
#include "framework/base/signal.h"
#include "framework/services/work_progress.h"

namespace quor {

class AsyncService;

/// Long work on a worker thread that reports its progress to the user and can be cancelled. The work is a
/// function, or the `run` of a derived class.
///
/// Hold a task by a shared pointer. It runs once, and keeps itself alive until it has ended. Its signals are
/// emitted on the UI thread. To give up a task, cancel it and release the pointer.
class BackgroundTask : public GuardedObject, public std::enable_shared_from_this<BackgroundTask> {
  public:
    enum class State {
        Idle,
        Running,
        Completed,
        Failed, ///< the work has thrown
        Aborted ///< the work has thrown an OperationAbortedException, or was cancelled before it began
    };
    using Work = std::function<void(BackgroundTask&)>;

    explicit BackgroundTask(String title, Work work = {}) : name(std::move(title)), work(std::move(work)) {}

    const Signal<logging::Level, const String&> message;
    /// Emitted when another step begins, with its heading.
    const Signal<const String&> heading;
    /// Emitted once, as the last signal, whatever the outcome.
    const Signal<> finished;

    // For the UI thread

    /// Starts the task and returns at once. Does nothing if it was started before. To run tasks one after
    /// another, pass a service with a single worker.
    virtual void start();
    void start(AsyncService& worker);
    State state() const { return currentState; }
    /// The reason why the task has failed; otherwise empty.
    const String& error() const { return failure; }
    /// Returns a value from 0 to 1, or a negative value if the end isn't known.
    virtual double progress() const;

    // For any thread

    const String& title() const { return name; }
    /// Asks the work to stop. `finished` is emitted when it has stopped.
    void cancel();
    /// The work reports its progress here, and checks here whether it was cancelled.
    WorkProgress& workProgress() { return shared; }
    /// Emits `message` or `heading` on the UI thread, and writes the text to the log.
    void postMessage(logging::Level level, const String& text);
    void postHeading(const String& text);

  protected:
    /// Does the work. Called on the worker thread.
    virtual void run();
    /// Takes over the result. Called on the UI thread after `run`. If this throws, the task fails.
    virtual void complete() {}
    /// Returns the text that the user sees for an error.
    virtual String describeFailure(const String& reason) const { return reason; }

  private:
    void finish(const std::exception_ptr& thrown);
    /// True only for the first caller: the worker that begins the task, or the code that cancels it.
    bool claim() { return !isClaimed.exchange(true); }

    const String name;
    const Work work;
    WorkProgress shared;
    std::atomic<bool> isQueued = false;
    std::atomic<bool> isClaimed = false;
    State currentState = State::Idle;
    String failure;
};

} // namespace quor
