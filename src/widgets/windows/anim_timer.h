#pragma once

#include <chrono>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "platform/loop_timer.h"

namespace qwx {

/// The clock for all movements in windows. It ticks while somebody holds a pointer to it: get one when
/// something starts to move, and release it when nothing does.
///
/// The next tick waits until the program has handled its events, so that ticks never pile up. Ticks cause no
/// idle events. If a tick moves other windows, its receiver has to wake them.
class AnimTimer final : public quor::RefCountedGuardedObject {
  public:
    /// Returns the clock with 24 ticks a second, for observing something.
    static quor::RefCountedGuardedPtr<AnimTimer> instance();
    /// Returns the clock with 60 ticks a second, for whatever glides, fades or turns.
    static quor::RefCountedGuardedPtr<AnimTimer> smoothInstance();

    const quor::Signal<> tick;

  private:
    explicit AnimTimer(int ticksPerSecond);
    static quor::RefCountedGuardedPtr<AnimTimer> shared(quor::GuardedPtr<AnimTimer>& timer,
                                                        int ticksPerSecond);

    void onTime();

    const std::chrono::milliseconds interval;
    platform::LoopTimer timer;
};

} // namespace qwx
