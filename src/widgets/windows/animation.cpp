#include "widgets/windows/animation.h"

namespace qwx {

void Animation::start() {
    begin = Clock::now();
    if (timer) return;
    timer = AnimTimer::smoothInstance();
    timer->tick.connect(this, &Animation::tick);
}

void Animation::tick() {
    const std::chrono::duration<double> elapsed = Clock::now() - begin;
    const bool isOver = elapsed >= duration;
    if (isOver) {
        timer->tick.disconnect(this);
        timer.reset();
    }
    const quor::Guard self(this);
    const Step running = step; // a copy, as the step may destroy the animation
    if (running) running(isOver ? 1 : elapsed / duration);
    // The step may have started the animation again.
    if (self.isAlive() && isOver && !timer && next) next->start();
}

} // namespace qwx
