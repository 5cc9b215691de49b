/*
 * Keeps the pending shots in one list and serves them with a single one-shot timer. `scheduleAt`
 * adds a shot, and `arm` sets the timer to the earliest due time. When it expires, `fire` takes
 * out the shots that are due, arms the timer for the rest and then emits the signals.
 */
#include "framework/services/timer_service.h"

#include <wx/timer.h>

#include <algorithm>

namespace quor {

class TimerService::Timer : public wxTimer {
  public:
    void Notify() override { instance().fire(); }
};

TimerService::TimerService() = default;

TimerService::~TimerService() {
    // The timer isn't deleted, since the toolkit has ended already.
    [[maybe_unused]] const Timer* const left = timer.release();
}

TimerService& TimerService::instance() {
    static TimerService service;
    return service;
}

RCPtr<TimerSingleShot> TimerService::scheduleAt(Clock::time_point due) {
    RCPtr<TimerSingleShot> shot = new TimerSingleShot(due);
    shots.push_back(shot);
    arm();
    return shot;
}

void TimerService::arm() {
    if (shots.empty()) return;
    const auto next = std::ranges::min_element(shots, {}, [](const auto& shot) { return shot->due; });
    // Rounds up, so that the timer isn't set too short: 2.3 ms become 3. For an overdue shot the
    // number is zero or negative, and the clamp below makes it 1.
    const auto wait = std::chrono::ceil<std::chrono::milliseconds>((*next)->due - Clock::now()).count();
    if (!timer) timer = std::make_unique<Timer>();
    timer->StartOnce(int(std::clamp<std::int64_t>(wait, 1, 1 << 30)));
}

void TimerService::fire() {
    const auto now = Clock::now();
    const auto waiting =
        std::ranges::stable_partition(shots, [&](const auto& shot) { return shot->due <= now; });
    // Moved out of `shots` before any signal, since a slot may schedule another shot and so change
    // that vector during the loop.
    const std::vector due(std::make_move_iterator(shots.begin()), std::make_move_iterator(waiting.begin()));
    shots.erase(shots.begin(), waiting.begin());
    arm(); // before the signals, since a slot may throw
    for (const auto& shot : due) shot->fired.emit();
}

} // namespace quor
