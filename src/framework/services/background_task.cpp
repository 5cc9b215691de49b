/*
 * Runs a task on a worker and brings its outcome back through the message queue, where `finish`
 * sets the final state and posts `finished`. A worker and `cancel` compete for the task through
 * `claim`, and the winner alone posts `finish`, so it happens once. Until then the queued job or
 * message holds a shared pointer that keeps the task alive.
 */
#include "framework/services/background_task.h"

#include "framework/base/exception.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/translate.h"
#include "framework/services/async_service.h"

namespace quor {

void BackgroundTask::start() {
    constexpr unsigned mostAtOnce = 4;
    // Shared by all tasks started without a service of their own: four run at once, and a fifth
    // waits for a free worker.
    static AsyncService workers(nullptr, mostAtOnce);
    start(workers);
}

void BackgroundTask::start(AsyncService& worker) {
    if (currentState != State::Idle) return;
    // Set before posting, so that a `cancel` from then on may claim the task. Before this,
    // `cancel` only marks the progress as cancelled, and the worker later claims the task and ends
    // it at `throwIfCancelled`.
    isQueued = true;
    worker.post([task = shared_from_this()]() mutable {
        if (!task->claim()) { // cancelled meanwhile; the task is destroyed on the UI thread
            MessageDelegateServer::instance().post([task = std::move(task)] {});
            return;
        }
        std::exception_ptr thrown;
        try {
            task->shared.throwIfCancelled();
            task->run();
        } catch (...) {
            thrown = std::current_exception();
        }
        // The pointer is moved, so that the task is destroyed on the UI thread.
        MessageDelegateServer::instance().post([task = std::move(task), thrown] { task->finish(thrown); });
    });
    // Set only after `post` has succeeded; if it throws, the state stays Idle. On the UI thread,
    // `finish` can't come before this line, as it waits in the message queue.
    currentState = State::Running;
}

void BackgroundTask::cancel() {
    shared.cancel();
    // If the claim succeeds, the work never begins and the end is reported from here. If it fails,
    // the worker has the task, and the work stops only when it checks for cancellation. A second
    // `cancel` fails the claim too.
    if (!isQueued || !claim()) return;
    MessageDelegateServer::instance().post(
        [task = shared_from_this()] { task->finish(std::make_exception_ptr(OperationAbortedException())); });
}

void BackgroundTask::run() {
    if (work) work(*this);
}

void BackgroundTask::finish(const std::exception_ptr& thrown) {
    const auto fail = [this](const String& reason) {
        currentState = State::Failed;
        failure = describeFailure(reason);
    };
    try {
        if (thrown) std::rethrow_exception(thrown);
        // Inside the try block, so an exception from `complete` sets the state just as one from
        // the work does.
        complete();
        currentState = State::Completed;
    } catch (const OperationAbortedException&) {
        currentState = State::Aborted;
    } catch (const std::exception& error) {
        fail(error.what());
    } catch (...) {
        fail(translate("Unspecified Exception"));
    }
    if (!failure.empty()) postMessage(logging::Level::Error, failure);
    // `finished` is posted, so that it comes after all messages of the task.
    MessageDelegateServer::instance().post([task = shared_from_this()] { task->finished.emit(); });
}

double BackgroundTask::progress() const {
    if (currentState == State::Completed) return 1;
    // A negative fraction passes through unchanged. A cancelled task shows 0 even while its work
    // is still stopping.
    return currentState == State::Running && !shared.isCancelled() ? shared.fraction() : 0;
}

void BackgroundTask::postMessage(logging::Level level, const String& text) {
    logging::Log::write(level, text);
    // A weak pointer, so a waiting message doesn't prolong the life of the task. If the task is
    // gone, the signal is dropped, but the text is already in the log.
    MessageDelegateServer::instance().post([weak = weak_from_this(), level, text] {
        if (const auto task = weak.lock()) task->message.emit(level, text);
    });
}

void BackgroundTask::postHeading(const String& text) {
    logging::Log::writeInfo(text);
    MessageDelegateServer::instance().post([weak = weak_from_this(), text] {
        if (const auto task = weak.lock()) task->heading.emit(text);
    });
}

} // namespace quor
