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

/// Told on a worker when results wait, instead of the UI thread.
class AsyncServiceListener {
  public:
    virtual ~AsyncServiceListener() = default;
    virtual void resultsReady(AsyncService& service) = 0;
};

/// Workers that run jobs in the order of posting, and hand each result to its owner on the UI thread. What a
/// job throws is logged.
class AsyncService : public GuardedObject {
  public:
    using Job = std::function<void()>;

    /// Without a number, there is one worker for each processor. The listener outlives the service.
    explicit AsyncService(AsyncServiceListener* listener = nullptr, unsigned threadCount = 0);
    /// Jobs that run end first; those that wait never run.
    ~AsyncService() override;

    /// Throws an Exception once the service is stopped.
    void post(Job job);
    /// Runs `work` on a worker, and then `handler` with its result. Neither runs once the owner is gone.
    template <class Work, class Handler>
    void post(const GuardedObject* owner, Work work, Handler handler) {
        post([this, owner = Guard(owner), work = std::move(work), handler = std::move(handler)]() mutable {
            if (!owner.isAlive()) return;
            addResult([owner, handler = std::move(handler), result = work()]() mutable {
                if (owner.isAlive()) handler(std::move(result));
            });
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
