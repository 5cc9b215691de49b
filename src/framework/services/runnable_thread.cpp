/*
 * Passes jobs from callers to one worker thread through a deque. One mutex guards the deque and
 * the busy flag. One condition variable wakes both the worker and those who wait for idleness, so
 * each of them tests its own condition again.
 */
#include "framework/services/runnable_thread.h"

namespace quor {

void RunnableThread::add(Runnable job) {
    const std::scoped_lock guard(lock);
    pending.push_back(std::move(job));
    changed.notify_all();
}

void RunnableThread::discardPending() {
    // Declared before the guard, so the dropped jobs are destroyed after the mutex is released.
    // Their destructors may call `add`.
    std::deque<Runnable> discarded;
    const std::scoped_lock guard(lock);
    discarded.swap(pending);
    changed.notify_all();
}

void RunnableThread::waitUntilIdle() {
    std::unique_lock guard(lock);
    changed.wait(guard, [this] { return !isBusy && (pending.empty() || !isRunning()); });
}

void RunnableThread::run() {
    std::unique_lock guard(lock);
    while (true) {
        changed.wait(guard, [this] { return !isRunning() || !pending.empty(); });
        if (!isRunning()) break;
        Runnable job = std::move(pending.front());
        pending.pop_front();
        isBusy = true;
        guard.unlock();
        job();
        // Frees what the job captured while the mutex is unlocked and before the thread counts as
        // idle.
        job = nullptr;
        guard.lock();
        isBusy = false;
        changed.notify_all();
    }
    pending.clear();
    changed.notify_all();
}

void RunnableThread::wake() {
    const std::scoped_lock guard(lock);
    changed.notify_all();
}

} // namespace quor
