#pragma once

#include <wx/stopwatch.h>
#include <wx/timer.h>

#include "widgets/frames/frame.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Button;

/// The way in which a notice appears and disappears.
enum class FadeEffect {
    Fade,
    Delay ///< waits for the same time, but doesn't fade
};

/// A notice in its own window with a thin frame. It fades in and out, and never takes the focus.
class FadingPopup : public Frame {
  public:
    static constexpr int usualDuration = 300; // in milliseconds

    /// The opacity goes from 0 to 255.
    FadingPopup(wxWindow* owner, const quor::String& name, int opacity = 255);

    void fadeIn(int duration = usualDuration, FadeEffect effect = FadeEffect::Fade);
    void fadeOut(int duration = usualDuration, FadeEffect effect = FadeEffect::Fade);
    /// Sets a time in milliseconds after which the pop-up fades out; 0 for never.
    void setAutoHide(int delay);
    /// Decides whether the pop-up is destroyed after fading out. By default it is.
    void setDestroyOnHide(bool destroys) { destroyOnHide = destroys; }
    void setOpacity(int opacity);

    /// Moves the pop-up to an edge, a corner or the middle of an area on the screen. The offset is the
    /// distance from there.
    void placeIn(const wxRect& area, wxPoint offset, int alignment = wxALIGN_RIGHT | wxALIGN_BOTTOM);

    /// Called when the user has closed the notice, or its time is over.
    virtual void dismiss() { fadeOut(); }

  protected:
    Panel* const content;

    Button* createCloseButton(wxSize size, const SmartColour& hoverColour);

  private:
    void start(bool in, int duration, FadeEffect effect);
    void onFadeTimer();
    void finish();
    void showOpacity(int opacity);

    int fullOpacity;
    wxStopWatch fadeTime;
    wxTimer fadeTimer;
    wxTimer hideTimer;
    int fadeDuration = usualDuration;
    FadeEffect fadeEffect = FadeEffect::Fade;
    bool fadesIn = false;
    bool destroyOnHide = true;
    int autoHideDelay = 0;
};

} // namespace qwx
