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

/// Long work on a worker, which tells the user what it does and can be cancelled. It is a function, or the
/// `run` of an heir.
///
/// A task is held by a shared pointer, runs once, and keeps itself alive until it has ended. Its signals come
/// on the UI thread, in the order in which the work has posted them. Whoever no longer waits for it cancels
/// it and lets it go.
class BackgroundTask : public GuardedObject, public std::enable_shared_from_this<BackgroundTask> {
  public:
    enum class State {
        Idle,
        Running,
        Completed,
        Failed, ///< the work has thrown
        Aborted ///< it has thrown an OperationAbortedException, or was cancelled before it began
    };
    using Work = std::function<void(BackgroundTask&)>;

    explicit BackgroundTask(String title, Work work = {}) : name(std::move(title)), work(std::move(work)) {}

    const Signal<logging::Level, const String&> message;
    /// Another step begins.
    const Signal<const String&> heading;
    /// Comes once and last, whatever the outcome. Why the task has failed was its last message.
    const Signal<> finished;

    // For the UI thread

    /// Returns at once. Tasks that must follow one another name a service with a single worker. Does nothing
    /// for a task that was started before.
    virtual void start();
    void start(AsyncService& worker);
    State state() const { return currentState; }
    /// Why it has failed; otherwise empty.
    const String& error() const { return failure; }
    /// From 0 to 1; negative while it runs and the end isn't known.
    virtual double progress() const;

    // For any thread

    const String& title() const { return name; }
    /// Asks the work to stop. `finished` tells when it has: soon for one that waits for its turn.
    void cancel();
    /// Where the work tells how far it is, and learns that it shall stop.
    WorkProgress& workProgress() { return shared; }
    /// Both go into the log, too.
    void postMessage(logging::Level level, const String& text);
    void postHeading(const String& text);

  protected:
    /// On the worker.
    virtual void run();
    /// On the UI thread, once `run` has returned: takes over the result. What it throws counts as the work's.
    virtual void complete() {}
    /// What the user is told of an error.
    virtual String describeFailure(const String& reason) const { return reason; }

  private:
    void finish(const std::exception_ptr& thrown);
    /// True for the first who asks: the worker that begins, or else who cancels.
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
