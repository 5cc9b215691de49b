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

/// Told on a worker when results wait, instead of the UI thread.
class AsyncServiceListener {
  public:
    virtual ~AsyncServiceListener() = default;
    virtual void resultsReady(AsyncService& service) = 0;
};

/// Workers that run jobs in the order of posting, and hand each result to its owner on the UI thread. What a
/// job without an owner throws is logged.
class AsyncService : public GuardedObject {
  public:
    using Job = std::function<void()>;
    /// Gets an Exception of the class that was thrown, or one with the text of any other error.
    using FailureHandler = std::function<void(const Exception& error)>;

    /// Without a number, there is one worker for each processor. The listener outlives the service.
    explicit AsyncService(AsyncServiceListener* listener = nullptr, unsigned threadCount = 0);
    /// Jobs that run end first; those that wait never run.
    ~AsyncService() override;

    /// Throws an Exception once the service is stopped.
    void post(Job job);
    /// Runs `work` on a worker, and then `handler` with its result, or `failed` with what it has thrown. None
    /// of them runs once the owner is gone.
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

    /// Runs the handlers of all results. The service may be destroyed by one of them.
    void processResults();
    /// Whether no job waits or runs.
    bool isIdle() const;
    /// Jobs that wait never run.
    void discardJobs();
    void requestStop();
    void stopAndJoin();

  private:
    /// For the exception that is being handled.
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
