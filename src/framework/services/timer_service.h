#pragma once

#include <chrono>
#include <memory>
#include <vector>

#include "framework/base/rc_object.h"
#include "framework/base/signal.h"

namespace quor {

/// Emits its signal once. To cancel it, disconnect from the signal.
class TimerSingleShot : public LocalRCObject {
  public:
    using Clock = std::chrono::steady_clock;

    explicit TimerSingleShot(Clock::time_point due) : due(due) {}

    const Signal<> fired;
    const Clock::time_point due;
};

/// Lets windows do something a little later, with one timer for all of them. Use it on the UI thread only.
class TimerService {
  public:
    using Clock = TimerSingleShot::Clock;
    static constexpr auto usualDelay = std::chrono::milliseconds(100);

    static TimerService& instance();

    RCPtr<TimerSingleShot> singleShot(std::chrono::milliseconds delay = usualDelay) {
        return scheduleAt(Clock::now() + delay);
    }
    RCPtr<TimerSingleShot> scheduleAt(Clock::time_point due);

  private:
    class Timer;

    TimerService();
    ~TimerService();

    void arm();
    void fire();

    std::vector<RCPtr<TimerSingleShot>> shots;
    std::unique_ptr<Timer> timer;
};

} // namespace quor
