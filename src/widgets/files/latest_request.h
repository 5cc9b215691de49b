#pragma once

#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

#include "framework/base/log.h"
#include "framework/services/run_aside.h"

namespace qwx {

/// Answers requests on threads, for an owner who wants the answer to the newest one alone: a new request ends
/// the work on the one before. The owner lives on the UI thread, and gets the results there: an empty one
/// when the work has thrown, which is logged. Nobody waits for work that takes long, or for a disk that has
/// gone: neither the next request nor the owner's end.
template <class Request, class Result>
class LatestRequest final : public quor::GuardedObject {
  public:
    /// Whether nobody waits for the result any more. The work asks now and then, and returns soon after.
    using IsCancelled = std::function<bool()>;
    /// Owns all that it uses, and runs on several threads at once.
    using Work = std::function<Result(const Request& request, const IsCancelled& isCancelled)>;
    using Receiver = std::function<void(Result result)>;

    LatestRequest(Work work, Receiver receiver) : work(std::move(work)), receiver(std::move(receiver)) {}
    ~LatestRequest() override { ++*newest; }

    void request(Request request) {
        const IsCancelled isCancelled = [newest = newest, number = ++*newest] { return *newest != number; };
        quor::runAside(
            this,
            [work = work, request = std::move(request), isCancelled] {
                try {
                    return work(request, isCancelled);
                } catch (const std::exception& error) {
                    quor::logging::Log::write(quor::logging::Level::Error, error.what());
                    return Result();
                }
            },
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
