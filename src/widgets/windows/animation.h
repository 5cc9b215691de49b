#pragma once

#include <chrono>
#include <functional>

#include "widgets/windows/anim_timer.h"

namespace qwx {

/// Runs from 0 to 1 in a given time, for what glides, fades or unfolds.
class Animation final : public quor::GuardedObject {
  public:
    /// Gets the share of the time that is over. The last call gets 1 exactly.
    using Step = std::function<void(double share)>;

    Animation(std::chrono::milliseconds duration, Step step) : duration(duration), step(std::move(step)) {}

    /// Begins at 0, also while it runs.
    void start();
    bool isRunning() const { return static_cast<bool>(timer); }
    /// The other one starts when this one has come to its end.
    void setNext(Animation* animation) { next = animation; }

  private:
    using Clock = std::chrono::steady_clock;

    void tick();

    const std::chrono::milliseconds duration;
    const Step step;
    Clock::time_point begin;
    quor::RefCountedGuardedPtr<AnimTimer> timer; // while it runs
    quor::GuardedPtr<Animation> next;
};

} // namespace qwx
