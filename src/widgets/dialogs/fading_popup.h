#pragma once

#include <wx/stopwatch.h>
#include <wx/timer.h>

#include "widgets/core/frame.h"

namespace qwx {

/// A notice in a window of its own, without a border, that fades in and out and never takes the keyboard.
/// Where the desktop can't show it translucent, it comes and goes without a fade.
class FadingPopup : public Frame {
  public:
    /// The opacity is that of the open pop-up, up to 255.
    FadingPopup(wxWindow* owner, const quor::String& name, int opacity = 255);

    void fadeIn();
    /// Destroys the pop-up in the end.
    void fadeOut();
    /// Fades out after a time in milliseconds, counted anew once the pop-up has faded in; 0 for never.
    void setAutoHide(int delay);

  private:
    void fade(bool in);
    void onFadeTimer();

    const int fullOpacity;
    wxStopWatch fadeTime;
    wxTimer fadeTimer;
    wxTimer hideTimer;
    bool fadesIn = false;
    int autoHideDelay = 0;
};

} // namespace qwx
