#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <utility>

#include "framework/services/run_aside.h"

namespace qwx {

/// Asks disks, for an owner who wants the answer to the newest request alone: a new request ends the work on
/// the one before. The owner lives on the UI thread, and gets the results there. Nobody waits for a disk that
/// has gone, neither the next request nor the owner's end.
template <class Request, class Result>
class LatestDiskRequest final : public quor::GuardedObject {
  public:
    /// Whether nobody waits for the result any more. The work asks now and then, and returns soon after.
    using IsCancelled = std::function<bool()>;
    /// Owns all that it uses, runs on several threads at once, and throws nothing.
    using Work = std::function<Result(const Request& request, const IsCancelled& isCancelled)>;
    using Receiver = std::function<void(Result result)>;

    LatestDiskRequest(Work work, Receiver receiver) : work(std::move(work)), receiver(std::move(receiver)) {}
    ~LatestDiskRequest() override { ++*newest; }

    void request(Request request) {
        const IsCancelled isCancelled = [newest = newest, number = ++*newest] { return *newest != number; };
        quor::runAside(
            this,
            [work = work, request = std::move(request), isCancelled] { return work(request, isCancelled); },
            [this, isCancelled](Result result) {
                if (!isCancelled()) receiver(std::move(result));
            });
    }

  private:
    const Work work;
    const Receiver receiver;
    const std::shared_ptr<std::atomic<unsigned>> newest = std::make_shared<std::atomic<unsigned>>(0);
};

} // namespace qwx
