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

/// Runs requests on threads for an owner who only needs the result of the last one: a new request cancels the
/// one before. The owner lives on the UI thread and gets the results there. If the work throws, the error is
/// logged and the result is empty.
template <class Request, class Result>
class LatestRequest final : public quor::GuardedObject {
  public:
    /// True once the result isn't needed any more. The work should then return soon.
    using IsCancelled = std::function<bool()>;
    /// Computes the result. Must own all that it uses, and is destroyed on the UI thread.
    using Work = std::function<Result(const Request& request, const IsCancelled& isCancelled)>;
    using Receiver = std::function<void(Result result)>;
    enum class Order : uint8_t {
        AtOnce,  ///< requests may run at the same time on several threads
        OneByOne ///< only one request runs at a time, and outdated ones are never started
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
                // Released here, so that the last copy is destroyed on the UI thread.
                const std::shared_ptr<const Work> used = std::move(work);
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
