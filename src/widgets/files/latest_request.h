#pragma once

#include <atomic>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>

#include "framework/base/log.h"
#include "framework/services/run_aside.h"

namespace qwx {

/// Answers requests on threads, for an owner who wants the answer to the newest one alone: a new request ends
/// the work on the one before. The owner lives on the UI thread, and gets the results there: an empty one
/// when the work has thrown, which is logged. Nobody waits for work that takes long, or for a disk that has
/// gone: neither the owner's end nor, unless told otherwise, the next request.
template <class Request, class Result>
class LatestRequest final : public quor::GuardedObject {
  public:
    /// Whether nobody waits for the result any more. The work asks now and then, and returns soon after.
    using IsCancelled = std::function<bool()>;
    /// Owns all that it uses, and is destroyed on the UI thread.
    using Work = std::function<Result(const Request& request, const IsCancelled& isCancelled)>;
    using Receiver = std::function<void(Result result)>;
    enum class Order : uint8_t {
        AtOnce,  ///< the work runs on several threads
        OneByOne ///< it runs on one at a time, and never begins for an old request
    };

    LatestRequest(Work work, Receiver receiver, Order order = Order::AtOnce)
        : work(std::make_shared<const Work>(std::move(work))), receiver(std::move(receiver)), order(order) {}
    ~LatestRequest() override { ++state->newest; }

    void request(Request request) {
        const IsCancelled isCancelled = [state = state, number = ++state->newest] {
            return state->newest != number;
        };
        quor::runAside(
            this,
            [work = work, request = std::move(request), isCancelled, state = state, order = order]() mutable {
                const std::shared_ptr<const Work> used = std::move(work); // the receiver's outlives it
                std::unique_lock turn(state->turn, std::defer_lock);
                if (order == Order::OneByOne) turn.lock();
                return isCancelled() ? Result() : answer(*used, request, isCancelled);
            },
            [this, work = work, isCancelled](Result result) {
                if (!isCancelled()) receiver(std::move(result));
            });
    }

  private:
    struct State {
        std::atomic<unsigned> newest = 0;
        std::mutex turn;
    };

    static Result answer(const Work& work, const Request& request, const IsCancelled& isCancelled) {
        try {
            return work(request, isCancelled);
        } catch (const std::exception& error) {
            quor::logging::Log::write(quor::logging::Level::Error, error.what());
            return Result();
        }
    }

    const std::shared_ptr<const Work> work;
    const Receiver receiver;
    const Order order;
    const std::shared_ptr<State> state = std::make_shared<State>();
};

} // namespace qwx
