#include "widgets/dialogs/fading_popup.h"

#include <algorithm>

#include "widgets/buttons/button.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/destroy_later.h"

namespace qwx {

namespace {

/// Returns where a part with this size begins within a longer range.
int placeAlong(int start, int length, int size, int offset, bool isAtEnd, bool isCentred) {
    if (isCentred) return offset + (2 * start + length - 1) / 2 - size / 2;
    return isAtEnd ? start + length - offset - size - 1 : start + offset;
}

} // namespace

FadingPopup::FadingPopup(wxWindow* owner, const quor::String& name, int opacity)
    : Frame(owner, {}, wxDefaultSize, popUpStyle, name), content(new Panel(this)), fullOpacity(opacity) {
    setBackgroundSmartColour(SmartColour(wxSYS_COLOUR_BTNSHADOW));
    content->setBackgroundSmartColour(SmartColour(wxSYS_COLOUR_WINDOW));
    SetSizer(SizerChain::vertical(0).add(content, 1, wxEXPAND | wxALL, 1).build());
    fadeTimer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { onFadeTimer(); });
    hideTimer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { dismiss(); });
}

void FadingPopup::fadeIn(int duration, FadeEffect effect) {
    showOpacity(duration > 0 && effect == FadeEffect::Fade ? 0 : fullOpacity);
    ShowWithoutActivating();
    start(true, duration, effect);
}

void FadingPopup::fadeOut(int duration, FadeEffect effect) {
    hideTimer.Stop();
    start(false, duration, effect);
}

void FadingPopup::start(bool in, int duration, FadeEffect effect) {
    constexpr int step = 30;
    fadesIn = in;
    fadeDuration = duration;
    fadeEffect = effect;
    fadeTime.Start();
    if (duration > 0) {
        fadeTimer.Start(step);
    } else {
        finish();
    }
}

void FadingPopup::onFadeTimer() {
    const int elapsed = std::min<int>(fadeTime.Time(), fadeDuration);
    if (fadeEffect == FadeEffect::Fade)
        showOpacity(fullOpacity * (fadesIn ? elapsed : fadeDuration - elapsed) / fadeDuration);
    if (elapsed == fadeDuration) finish();
}

void FadingPopup::finish() {
    fadeTimer.Stop();
    if (fadesIn) return setAutoHide(autoHideDelay);
    Hide();
    if (destroyOnHide) destroyLater(this);
}

void FadingPopup::setAutoHide(int delay) {
    autoHideDelay = delay;
    if (delay > 0) {
        hideTimer.StartOnce(delay);
    } else {
        hideTimer.Stop();
    }
}

/// Sets the opacity, if there is a compositor. Without one, the toolkit would mix the notice with black.
void FadingPopup::showOpacity(int opacity) {
    if (CanSetTransparent()) SetTransparent(opacity);
}

void FadingPopup::setOpacity(int opacity) {
    fullOpacity = opacity;
    if (IsShown() && !fadeTimer.IsRunning()) showOpacity(opacity);
}

void FadingPopup::placeIn(const wxRect& area, wxPoint offset, int alignment) {
    const wxSize size = GetSize();
    const wxPoint place(placeAlong(area.x, area.width, size.x, offset.x, alignment & wxALIGN_RIGHT,
                                   alignment & wxALIGN_CENTRE_HORIZONTAL),
                        placeAlong(area.y, area.height, size.y, offset.y, alignment & wxALIGN_BOTTOM,
                                   alignment & wxALIGN_CENTRE_VERTICAL));
    if (GetPosition() != place) Move(place);
}

Button* FadingPopup::createCloseButton(wxSize size, const SmartColour& hoverColour) {
    const Icon cross = svgIcon(
        "M 4.7089844,3.2949219 3.2929688,4.7050781 6.5878906,8 3.2929688,11.291016 "
        "4.7089844,12.707031 8,9.4121094 11.294922,12.707031 12.705078,11.291016 9.4140625,8 "
        "12.705078,4.7050781 11.294922,3.2949219 8,6.5859375 Z");
    auto* const button = new Button(content, cross, {}, wxBORDER_NONE);
    button->setHoverColour(hoverColour);
    button->SetMinSize(size);
    button->clicked.connect(this, [this] { dismiss(); });
    return button;
}

} // namespace qwx
