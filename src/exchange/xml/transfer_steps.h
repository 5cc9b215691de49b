#pragma once

#include <algorithm>
#include <chrono>
#include <functional>
#include <future>
#include <utility>

#include "framework/services/work_progress.h"

/// Is told the share that is done, many times a second. What it throws ends the work, and nothing is left of
/// that.
using TransferProgress = std::function<void(double fraction)>;

/// Makes shares out of steps. A part of the work has its own steps, and its end on the whole.
class TransferSteps {
  public:
    explicit TransferSteps(const TransferProgress& progress) : progress(progress) {}

    void beginPart(double newEnd, size_t newCount = 0) {
        start = std::exchange(end, newEnd);
        count = newCount;
        done = 0;
    }
    void next() {
        rest();
        ++done;
    }
    /// Within a step.
    void rest() const {
        if (progress) progress(start + (end - start) * std::min(1.0, double(done) / double(count + 1)));
    }

    /// What needs nothing of a setup or a window: the windows answer while a worker does it.
    template <class Work>
    auto onWorker(Work work) -> decltype(work(std::declval<quor::WorkProgress&>())) {
        using namespace std::chrono_literals;
        quor::WorkProgress running;
        if (!progress) return work(running);
        auto result = std::async(std::launch::async, [&] { return work(running); }); // ends before it goes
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
