#pragma once

#include <chrono>
#include <functional>

#include "widgets/windows/anim_timer.h"

namespace qwx {

/// Counts from 0 to 1 within a given time, for whatever glides, fades or unfolds.
class Animation final : public quor::GuardedObject {
  public:
    /// Gets the share of the time that is over. It is exactly 1 in the last call.
    using Step = std::function<void(double share)>;

    Animation(std::chrono::milliseconds duration, Step step) : duration(duration), step(std::move(step)) {}

    /// Starts at 0, even if the animation is running.
    void start();
    bool isRunning() const { return static_cast<bool>(timer); }
    /// Sets the animation that starts when this one has ended.
    void setNext(Animation* animation) { next = animation; }

  private:
    using Clock = std::chrono::steady_clock;

    void tick();

    const std::chrono::milliseconds duration;
    const Step step;
    Clock::time_point begin;
    quor::RefCountedGuardedPtr<AnimTimer> timer; // null while the animation isn't running
    quor::GuardedPtr<Animation> next;
};

} // namespace qwx
