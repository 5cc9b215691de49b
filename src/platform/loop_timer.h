#pragma once

#include <chrono>
#include <functional>
#include <utility>

namespace platform {

/// Calls a handler in the program's event loop after a delay, as soon as the loop has nothing more urgent to
/// do. This causes no idle events, which would cost time in all windows.
class LoopTimer {
  public:
    /// The handler may destroy the timer.
    explicit LoopTimer(std::function<void()> handler) : handler(std::move(handler)) {}
    LoopTimer(const LoopTimer&) = delete;
    LoopTimer& operator=(const LoopTimer&) = delete;
    ~LoopTimer() { stop(); }

    /// Calls the handler once. If the timer is running, the delay begins again.
    void start(std::chrono::milliseconds delay);
    void stop();
    bool isRunning() const { return source != 0; }

  private:
    static int onTime(void* timer);

    const std::function<void()> handler;
    unsigned source = 0; ///< the loop's number for the timer; 0 if it isn't running
};

} // namespace platform
