#pragma once

#include <wx/timer.h>

#include "framework/base/signal.h"
#include "widgets/frames/frame.h"

class wxBitmap;

namespace qwx {

/// Shows a picture while the program starts. When it is closed, it fades away and destroys itself.
class SplashFrame final : public Frame {
  public:
    /// Shows the picture in the middle of an area of the screen.
    SplashFrame(const wxBitmap& picture, const wxRect& area);

    /// Emitted once, when the picture has disappeared.
    const quor::Signal<> dismissed;

    /// Hides the picture at once.
    void dismiss();

  private:
    void fade();

    wxTimer fading;
    int opacity = 100; // percent
};

} // namespace qwx
