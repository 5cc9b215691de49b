#include "widgets/grid/auto_scroller.h"

#include <cmath>
#include <cstdlib>

namespace qwx {

namespace {
constexpr int tickMilliseconds = 15;
}

AutoScroller::AutoScroller(Step step, int edgeMargin) : step(std::move(step)), edgeMargin(edgeMargin) {
    timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { onTick(); });
}

AutoScroller::Motion AutoScroller::motionFor(int viewStart, int viewLength, int edgeMargin, int mouse) {
    const int last = viewStart + viewLength - 1;
    const bool hasInside = viewLength >= 2 * edgeMargin;
    const int first = hasInside ? viewStart + edgeMargin : int(viewStart + (viewLength - 1) * 0.5);
    const int end = hasInside ? last - edgeMargin : first;
    const int direction = mouse <= first ? -1 : mouse >= end ? 1 : 0;
    const int distance = direction == 0 ? 0 : std::abs(mouse - (direction < 0 ? first : end));
    return {direction, std::chrono::duration<double>(std::exp(-0.5 * distance) * 0.45 + 0.05)};
}

void AutoScroller::start(const wxRect& view, wxPoint mouse) {
    vertical.motion = motionFor(view.y, view.height, edgeMargin, mouse.y);
    horizontal.motion = motionFor(view.x, view.width, edgeMargin, mouse.x);
    if (isRunning()) return;
    timer.Start(tickMilliseconds);
    stepAlong(vertical);
    stepAlong(horizontal);
}

void AutoScroller::onTick() {
    for (Axis* axis : {&vertical, &horizontal}) {
        if (isRunning() && Clock::now() - axis->lastStep > axis->motion.interval) stepAlong(*axis);
    }
}

void AutoScroller::stepAlong(Axis& axis) {
    axis.lastStep = Clock::now();
    if (axis.motion.direction != 0) step(axis.orientation, axis.motion.direction);
}

} // namespace qwx
