#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "framework/base/guarded_object.h"

namespace quor {

class AsyncService;
class Exception;

/// Notified on a worker thread when results are waiting. The listener then has to make the UI thread call
/// `processResults`. Without a listener, the service does that itself.
class AsyncServiceListener {
  public:
    virtual ~AsyncServiceListener() = default;
    virtual void resultsReady(AsyncService& service) = 0;
};

/// Runs jobs on worker threads, in the order in which they were posted, and passes each result to its owner
/// on the UI thread. An exception of a job without an owner is logged.
class AsyncService : public GuardedObject {
  public:
    using Job = std::function<void()>;
    /// Receives what the work has thrown, as an Exception.
    using FailureHandler = std::function<void(const Exception& error)>;

    /// If the number of threads is 0, there is one for each processor. The listener must outlive the service.
    explicit AsyncService(AsyncServiceListener* listener = nullptr, unsigned threadCount = 0);
    /// Waits for the running jobs. Jobs that haven't begun are dropped.
    ~AsyncService() override;

    /// Adds a job. Throws an Exception once the service is stopped.
    void post(Job job);
    /// Runs `work` on a worker thread. Then `processResults` calls `handler` with the result, or `failed`
    /// with the exception that `work` has thrown. None of them runs once the owner is destroyed.
    template <class Work, class Handler>
    void post(const GuardedObject* owner, Work work, Handler handler, FailureHandler failed) {
        post([this, owner = Guard(owner), work = std::move(work), handler = std::move(handler),
              failed = std::move(failed)]() mutable {
            if (!owner.isAlive()) return;
            Job completion;
            try {
                completion = [owner, handler = std::move(handler), result = work()]() mutable {
                    if (owner.isAlive()) handler(std::move(result));
                };
            } catch (...) {
                completion = handOverFailure(owner, std::move(failed));
            }
            addResult(std::move(completion));
        });
    }

    /// Calls the handlers of all results. A handler may destroy the service.
    void processResults();
    /// True if no job is waiting or running.
    bool isIdle() const;
    /// Drops the jobs that haven't begun.
    void discardJobs();
    void requestStop();
    void stopAndJoin();

  private:
    /// Returns a job that passes the current exception to `failed`.
    static Job handOverFailure(Guard owner, FailureHandler failed);
    void runJobs();
    void addResult(Job result);
    Job takeResult();

    AsyncServiceListener* const listener;
    mutable std::mutex lock;
    std::condition_variable changed;
    std::deque<Job> jobs;
    std::deque<Job> results;
    int activeJobs = 0;
    bool isStopped = false;
    bool isNotified = false;
    std::vector<std::thread> workers;
};

} // namespace quor
