#pragma once

#include <chrono>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "platform/loop_timer.h"

namespace qwx {

/// The clock of all that moves in windows. It ticks while somebody holds it: take it when something starts to
/// move, and let it go when nothing does.
///
/// The next tick waits until the program has handled its events, so that ticks never pile up. They cause no
/// idle events: who moves the others' windows wakes them himself.
class AnimTimer final : public quor::RefCountedGuardedObject {
  public:
    /// 24 ticks a second, for what watches something.
    static quor::RefCountedGuardedPtr<AnimTimer> instance();
    /// 60 ticks a second, for what glides, fades or turns.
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
