#pragma once

#include <algorithm>
#include <chrono>
#include <functional>
#include <future>
#include <utility>

#include "framework/services/work_progress.h"

/// Called many times a second with the finished share of the work. Throw an exception to cancel the work.
using TransferProgress = std::function<void(double fraction)>;

/// Calculates the finished share of the work from its steps. Each part has its own number of steps, and ends
/// at a given share of the work.
class TransferSteps {
  public:
    explicit TransferSteps(const TransferProgress& progress) : progress(progress) {}

    void beginPart(double newEnd, size_t newCount) {
        start = std::exchange(end, newEnd);
        count = newCount;
        done = 0;
    }
    void next() {
        rest();
        ++done;
    }
    /// Reports the progress again, so that windows respond.
    void rest() const {
        if (progress) progress(start + (end - start) * std::min(1.0, double(done) / double(count + 1)));
    }

    /// Runs the work, possibly on another thread: it must use no setup and no window.
    template <class Work>
    auto onWorker(Work work) -> decltype(work(std::declval<quor::WorkProgress&>())) {
        using namespace std::chrono_literals;
        quor::WorkProgress running;
        if (!progress) return work(running);
        auto result = std::async(std::launch::async, [&] { return work(running); }); // its destructor waits
        try {
            while (result.wait_for(10ms) != std::future_status::ready) rest();
        } catch (...) {
            running.cancel();
            throw;
        }
        return result.get();
    }

  private:
    const TransferProgress& progress;
    double start = 0;
    double end = 0;
    size_t count = 0;
    size_t done = 0;
};
