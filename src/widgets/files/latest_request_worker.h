#pragma once

#include <atomic>
#include <functional>
#include <utility>

#include "framework/services/async_service.h"

namespace qwx {

/// Answers requests on a thread of its own, for an owner who wants the answer to the newest one alone: a new
/// request ends the work on the one before. The owner lives on the UI thread, and gets the results there:
/// an empty one when the work has thrown, which is logged.
template <class Request, class Result>
class LatestRequestWorker final : public quor::GuardedObject {
  public:
    /// Whether nobody waits for the result any more. The work asks now and then, and returns soon after.
    using IsCancelled = std::function<bool()>;
    using Work = std::function<Result(const Request& request, const IsCancelled& isCancelled)>;
    using Receiver = std::function<void(Result result)>;

    LatestRequestWorker(Work work, Receiver receiver)
        : work(std::move(work)), receiver(std::move(receiver)) {}
    ~LatestRequestWorker() override { ++newest; }

    void request(Request request) {
        const unsigned number = ++newest;
        const auto isCancelled = [this, number] { return newest != number; };
        service.discardJobs();
        service.post(
            this, [this, request = std::move(request), isCancelled] { return work(request, isCancelled); },
            [this, isCancelled](Result result) {
                if (!isCancelled()) receiver(std::move(result));
            },
            [this, isCancelled](const quor::Exception&) {
                if (!isCancelled()) receiver(Result());
            });
    }

  private:
    const Work work;
    const Receiver receiver;
    std::atomic<unsigned> newest = 0;
    quor::AsyncService service{nullptr, 1}; // its thread ends before the rest does
};

} // namespace qwx
