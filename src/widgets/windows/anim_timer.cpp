#include "widgets/windows/anim_timer.h"

namespace qwx {

using AnimTimerPtr = quor::RefCountedGuardedPtr<AnimTimer>;

AnimTimerPtr AnimTimer::instance() {
    static quor::GuardedPtr<AnimTimer> timer;
    return shared(timer, 24);
}

AnimTimerPtr AnimTimer::smoothInstance() {
    static quor::GuardedPtr<AnimTimer> timer;
    return shared(timer, 60);
}

AnimTimerPtr AnimTimer::shared(quor::GuardedPtr<AnimTimer>& timer, int ticksPerSecond) {
    if (auto* running = timer.get()) return running;
    const AnimTimerPtr started(new AnimTimer(ticksPerSecond));
    timer = started.get();
    return started;
}

AnimTimer::AnimTimer(int ticksPerSecond) : interval(1000 / ticksPerSecond), timer([this] { onTime(); }) {
    timer.start(interval);
}

void AnimTimer::onTime() {
    const AnimTimerPtr self(this); // the last one to hold the timer may let it go now
    timer.start(interval);         // for the loop of a dialog that a tick opens
    tick.emit();
    timer.start(interval); // a slow tick is followed by a rest, too
}

} // namespace qwx
