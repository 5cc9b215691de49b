#pragma once

#include <chrono>
#include <functional>
#include <utility>

namespace platform {

/// Calls back in the program's event loop, once the time has passed and the loop has nothing more urgent to
/// do. Nobody else is woken: a window that moves by itself leaves the others at rest.
class LoopTimer {
  public:
    /// The handler may destroy the timer.
    explicit LoopTimer(std::function<void()> handler) : handler(std::move(handler)) {}
    LoopTimer(const LoopTimer&) = delete;
    LoopTimer& operator=(const LoopTimer&) = delete;
    ~LoopTimer() { stop(); }

    /// Calls back once. Begins anew while it runs.
    void start(std::chrono::milliseconds delay);
    void stop();
    bool isRunning() const { return source != 0; }

  private:
    static int onTime(void* timer);

    const std::function<void()> handler;
    unsigned source = 0; ///< the loop's number for it; 0 for none
};

} // namespace platform
