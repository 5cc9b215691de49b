#include "widgets/dialogs/fading_popup.h"

#include <algorithm>

#include "widgets/core/destroy_later.h"

namespace qwx {

namespace {

constexpr int fadeDuration = 300; // milliseconds
constexpr int fadeStep = 30;

} // namespace

FadingPopup::FadingPopup(wxWindow* owner, const quor::String& name, int opacity)
    : Frame(owner, {}, wxDefaultSize, popUpStyle, name), fullOpacity(opacity) {
    fadeTimer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { onFadeTimer(); });
    hideTimer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { fadeOut(); });
}

void FadingPopup::fadeIn() {
    SetTransparent(0);
    ShowWithoutActivating();
    fade(true);
}

void FadingPopup::fadeOut() {
    hideTimer.Stop();
    fade(false);
}

void FadingPopup::fade(bool in) {
    fadesIn = in;
    fadeTime.Start();
    fadeTimer.Start(fadeStep);
}

void FadingPopup::onFadeTimer() {
    const int elapsed = std::min<int>(fadeTime.Time(), fadeDuration);
    SetTransparent(fullOpacity * (fadesIn ? elapsed : fadeDuration - elapsed) / fadeDuration);
    if (elapsed < fadeDuration) return;
    fadeTimer.Stop();
    if (fadesIn) {
        setAutoHide(autoHideDelay);
    } else {
        Hide();
        destroyLater(this);
    }
}

void FadingPopup::setAutoHide(int delay) {
    autoHideDelay = delay;
    if (delay > 0) {
        hideTimer.StartOnce(delay);
    } else {
        hideTimer.Stop();
    }
}

} // namespace qwx
