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
    const AnimTimerPtr self(this); // keeps the timer alive, as a tick may release the last other pointer
    timer.start(interval);         // a tick may open a dialog, whose own loop needs ticks, too
    tick.emit();
    timer.start(interval); // again, so that there is a pause after a slow tick
}

} // namespace qwx
