#pragma once

#include <wx/stopwatch.h>
#include <wx/timer.h>

#include "widgets/frames/frame.h"
#include "widgets/windows/panel.h"

namespace qwx {

class Button;

/// How a notice comes and goes.
enum class FadeEffect {
    Fade,
    Delay ///< it only takes its time
};

/// A notice in a window of its own, with a thin frame, that fades in and out and never takes the keyboard.
/// Where the desktop can't show it translucent, it comes and goes without a fade.
class FadingPopup : public Frame {
  public:
    static constexpr int usualDuration = 300; // in milliseconds

    /// The opacity is that of the open pop-up, up to 255.
    FadingPopup(wxWindow* owner, const quor::String& name, int opacity = 255);

    void fadeIn(int duration = usualDuration, FadeEffect effect = FadeEffect::Fade);
    void fadeOut(int duration = usualDuration, FadeEffect effect = FadeEffect::Fade);
    /// Fades out after a time in milliseconds, counted anew once the pop-up has faded in; 0 for never.
    void setAutoHide(int delay);
    /// Whether the pop-up ends when it has faded out, as it does unless told otherwise.
    void setDestroyOnHide(bool destroys) { destroyOnHide = destroys; }
    void setOpacity(int opacity);

    /// Moves the pop-up to an edge, a corner or the middle of an area on the screen: as `wxAlignment` says,
    /// and by the offset further inside, or beside the middle.
    void placeIn(const wxRect& area, wxPoint offset, int alignment = wxALIGN_RIGHT | wxALIGN_BOTTOM);

    /// The user has seen it.
    virtual void dismiss() { fadeOut(); }

  protected:
    /// What the notice shows.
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
