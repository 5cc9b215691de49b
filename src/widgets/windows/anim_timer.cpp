#include "widgets/windows/anim_timer.h"

#include <utility>

#include <wx/app.h>

#include "framework/base/message_delegate_server.h"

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

AnimTimer::AnimTimer(int ticksPerSecond) : interval(1000 / ticksPerSecond) {
    wxTheApp->Bind(wxEVT_IDLE, &AnimTimer::onIdle, this);
    StartOnce(interval);
}

AnimTimer::~AnimTimer() {
    if (wxTheApp) wxTheApp->Unbind(wxEVT_IDLE, &AnimTimer::onIdle, this);
}

void AnimTimer::Notify() {
    // The last one to hold the timer may let it go now, while the toolkit still needs it.
    quor::MessageDelegateServer::instance().post([self = AnimTimerPtr(this)] {});
    waitsForIdle = true;
    tick.emit();
    wxWakeUpIdle();
}

void AnimTimer::onIdle(wxIdleEvent& event) {
    event.Skip();
    if (!std::exchange(waitsForIdle, false)) return;
    StartOnce(interval);
}

} // namespace qwx
