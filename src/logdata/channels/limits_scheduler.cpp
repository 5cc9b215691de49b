/*
 * Runs the calculation of channel limits on background threads with low priority. A task waits in
 * `queued`, moves to `running` when a worker takes it, and is destroyed after its run. `places`
 * finds the queued task of a channel, so a new request replaces the old one. One mutex guards
 * these, and one condition variable wakes both the workers and the callers that wait for tasks to
 * end.
 */
#include "logdata/channels/limits_scheduler.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "platform/thread_name.h"
#include "platform/thread_priority.h"

namespace qtr {

namespace {

bool isWantedFirst(const LimitThreadTask& task) {
    return !task.isCancelled() && task.channel->info()->wantsLimitsFirst;
}

// An exception that left the thread's function would end the program.
void runLimitsTask(LimitThreadTask& task) {
    try {
        task.run();
    } catch (const quor::Exception&) { // it has been logged
    } catch (const std::exception& error) {
        quor::logging::Log::writeError("Calculate Limits: ", quor::String(error.what()));
    }
}

} // namespace

LimitsScheduler::LimitsScheduler(size_t mostThreads) : mostThreads(mostThreads) {
    // Creates these two before the first task, so that they outlive all tasks.
    TaskProgressHandler::instance();
    SampleStore::ofProgram();
}

LimitsScheduler::~LimitsScheduler() {
    {
        const std::lock_guard lock(mutex);
        isEnding = true;
        // Queued tasks are dropped, but running ones must return before their threads can be
        // joined.
        for (LimitThreadTask& task : running) task.cancel();
    }
    changed.notify_all();
    for (std::thread& thread : threads) thread.join();
}

LimitsScheduler& LimitsScheduler::instance() {
    static LimitsScheduler scheduler(2 * std::max(std::thread::hardware_concurrency(), 1u));
    return scheduler;
}

void LimitsScheduler::enqueue(LogChannel& channel) {
    // Declared before the lock, so that a replaced task is destroyed after the mutex is unlocked.
    Tasks added, replaced;
    added.emplace_back(channel);
    const std::lock_guard lock(mutex);
    replaced = takeAndCancel(channel);
    // The iterator stays valid, since splicing moves the list node itself.
    places[&channel] = added.begin();
    queued.splice(isWantedFirst(added.front()) ? queued.begin() : queued.end(), added);
    dispatch();
}

void LimitsScheduler::withdraw(const LogChannel& channel) {
    Tasks withdrawn;
    const std::lock_guard lock(mutex);
    withdrawn = takeAndCancel(channel);
    dispatch();
}

// Don't call this from the channel's own task, which would wait for itself forever.
void LimitsScheduler::withdrawAndWait(const LogChannel& channel) {
    withdraw(channel);
    std::unique_lock lock(mutex);
    changed.wait(lock, [&] {
        return std::ranges::none_of(running, [&](const auto& task) { return task.channel == &channel; });
    });
}

void LimitsScheduler::prioritise(const LogChannel& channel) {
    const std::lock_guard lock(mutex);
    if (const auto place = places.find(&channel); place != places.end())
        queued.splice(queued.begin(), queued, place->second);
    dispatch();
}

// The condition is called with the mutex locked, so it must not call the scheduler.
bool LimitsScheduler::isAnyPending(const std::function<bool(const LogChannel&)>& condition) {
    const auto isPending = [&](const LimitThreadTask& task) {
        return !task.isCancelled() && condition(*task.channel);
    };
    const std::lock_guard lock(mutex);
    return std::ranges::any_of(queued, isPending) || std::ranges::any_of(running, isPending);
}

void LimitsScheduler::waitUntilIdle() {
    std::unique_lock lock(mutex);
    // `busyThreads` falls after a finished task has been destroyed, so no task object is left by
    // then.
    changed.wait(lock, [this] { return queued.empty() && busyThreads == 0; });
}

// Call this with the mutex locked. A running task is only told to stop; a queued one is handed to
// the caller to destroy.
LimitsScheduler::Tasks LimitsScheduler::takeAndCancel(const LogChannel& channel) {
    for (LimitThreadTask& task : running)
        if (task.channel == &channel) task.cancel();
    Tasks taken;
    if (const auto place = places.extract(&channel)) taken.splice(taken.end(), queued, place.mapped());
    return taken;
}

void LimitsScheduler::dispatch() {
    // Starts threads only as needed: with 2 busy threads and 3 queued tasks there will be 5, if
    // the limit allows. They stay until the scheduler ends.
    while (!isEnding && threads.size() < std::min(mostThreads, busyThreads + queued.size()))
        threads.emplace_back(&LimitsScheduler::work, this);
    changed.notify_all();
}

bool LimitsScheduler::mayBegin() const {
    if (queued.empty()) return false;
    const LimitThreadTask& next = queued.front();
    // While a task that is wanted first is running, ordinary tasks hold back. Cancelled ones may
    // begin, so that they don't block the queue.
    return next.isCancelled() || isWantedFirst(next) || std::ranges::none_of(running, isWantedFirst);
}

void LimitsScheduler::work() {
    platform::setCurrentThreadName("Limits");
    platform::lowerCurrentThreadPriority();
    std::unique_lock lock(mutex);
    for (;;) {
        changed.wait(lock, [this] { return isEnding || mayBegin(); });
        if (isEnding) return;
        const auto task = queued.begin();
        // Forgotten before it runs, so that a request during the run queues a new task for the
        // channel.
        places.erase(task->channel.get());
        running.splice(running.end(), queued, task);
        ++busyThreads;
        changed.notify_all(); // the next task may be ready to begin, too
        lock.unlock();
        runLimitsTask(*task);

        Tasks finished;
        lock.lock();
        finished.splice(finished.end(), running, task);
        lock.unlock();
        // Destroys the task without the lock, so that its destructor doesn't hold up the
        // scheduler.
        finished.clear();
        lock.lock();
        --busyThreads;
        changed.notify_all();
    }
}

} // namespace qtr
