#pragma once

#include <chrono>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "platform/loop_timer.h"

namespace qwx {

/// The clock for all movements in windows. It ticks while somebody holds a pointer to it: get one when
/// something starts to move, and release it when that stops.
///
/// Ticks cause no idle events: a slot that needs an idle event has to call `wxWakeUpIdle`.
class AnimTimer final : public quor::RefCountedGuardedObject {
  public:
    /// Returns the clock with 24 ticks a second, for polling a state.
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
