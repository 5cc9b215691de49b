/*
 * Worker threads take jobs from one queue, and finished work puts completions into a second queue,
 * which `processResults` empties on the thread that calls it. One mutex guards both queues, the
 * stop flag, the count of active jobs and the notification flag. Jobs, results and the listener
 * are called without holding it, so they may call back into the service.
 */
#include "framework/services/async_service.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

void runAndLog(const AsyncService::Job& job) {
    try {
        job();
    } catch (const std::exception& error) {
        logging::Log::writeError("A job in the background failed: ", error.what());
    }
}

} // namespace

AsyncService::AsyncService(AsyncServiceListener* listener, unsigned threadCount) : listener(listener) {
    if (threadCount == 0) threadCount = std::max(1U, std::thread::hardware_concurrency());
    try {
        while (workers.size() < threadCount) workers.emplace_back([this] { runJobs(); });
    } catch (...) {
        // The destructor doesn't run when a constructor throws, and destroying a joinable thread
        // ends the program. So the threads already started are joined here.
        stopAndJoin();
        throw;
    }
}

AsyncService::~AsyncService() {
    stopAndJoin();
}

void AsyncService::post(Job job) {
    const std::scoped_lock guard(lock);
    if (isStopped) throw Exception("AsyncService::post: service is stopped");
    jobs.push_back(std::move(job));
    changed.notify_one();
}

AsyncService::Job AsyncService::handOverFailure(Guard owner, FailureHandler failed) {
    // Must be called inside a catch block, since `std::current_exception` is null elsewhere. The
    // exception is kept in the job and thrown again on the thread that processes the results.
    return [owner = std::move(owner), failed = std::move(failed), failure = std::current_exception()] {
        if (!owner.isAlive()) return;
        try {
            std::rethrow_exception(failure);
        } catch (const Exception& error) {
            failed(error);
        } catch (const std::exception& error) {
            failed(Exception(error.what()));
        } catch (...) {
            failed(Exception(translate("Unspecified Exception")));
        }
    };
}

void AsyncService::runJobs() {
    std::unique_lock guard(lock);
    while (true) {
        changed.wait(guard, [this] { return isStopped || !jobs.empty(); });
        // Stopping takes precedence over waiting jobs, which stay in the queue unrun.
        if (isStopped) return;
        Job job = std::move(jobs.front());
        jobs.pop_front();
        // Counted under the same lock that removes the job, so `isIdle` can't see an empty queue
        // while the job is about to run.
        ++activeJobs;
        guard.unlock();
        runAndLog(job);
        job = nullptr; // destroys the job before locking
        guard.lock();
        --activeJobs;
    }
}

void AsyncService::addResult(Job result) {
    {
        const std::scoped_lock guard(lock);
        results.push_back(std::move(result));
        // Only the first result since the last `processResults` notifies. If three results arrive
        // before it runs, one notification serves them all.
        if (std::exchange(isNotified, true)) return;
    }
    if (listener) {
        listener->resultsReady(*this);
    } else {
        MessageDelegateServer::instance().post([service = GuardedPtr<AsyncService>(this)] {
            if (service) service->processResults();
        });
    }
}

AsyncService::Job AsyncService::takeResult() {
    const std::scoped_lock guard(lock);
    if (results.empty()) return nullptr;
    Job result = std::move(results.front());
    results.pop_front();
    return result;
}

void AsyncService::processResults() {
    {
        const std::scoped_lock guard(lock);
        // Must be cleared before the queue is emptied. If it were cleared afterwards, a result
        // added in between would neither be taken nor notify. The price is an occasional call that
        // finds no results.
        isNotified = false; // the next result notifies again
    }
    // A handler may destroy the service, so this guard is checked before each access to the
    // members.
    const Guard self(this);
    while (self.isAlive()) {
        const Job result = takeResult();
        if (!result) return;
        result();
    }
}

bool AsyncService::isIdle() const {
    const std::scoped_lock guard(lock);
    return jobs.empty() && activeJobs == 0;
}

void AsyncService::discardJobs() {
    // Declared before the lock guard, so it is destroyed after the unlock. Destructors of captured
    // objects thus don't run under the lock.
    std::deque<Job> discarded;
    const std::scoped_lock guard(lock);
    discarded.swap(jobs);
}

void AsyncService::requestStop() {
    const std::scoped_lock guard(lock);
    isStopped = true;
    changed.notify_all();
}

void AsyncService::stopAndJoin() {
    requestStop();
    // A joined thread is no longer joinable, so the destructor may call this again after an
    // explicit stop.
    for (std::thread& worker : workers)
        if (worker.joinable()) worker.join();
}

} // namespace quor
