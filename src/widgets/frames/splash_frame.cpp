/*
 * Shows a centred picture and fades it out by a timer. A close event that can be vetoed starts the
 * timer, and each tick lowers the opacity until `dismiss` ends the window.
 */
#include "widgets/frames/splash_frame.h"

#include <wx/sizer.h>
#include <wx/statbmp.h>

#include "widgets/windows/destroy_later.h"

namespace qwx {

namespace {

constexpr int stepMilliseconds = 10;
constexpr int stepPercent = 5; // fades within 0.2 seconds

} // namespace

SplashFrame::SplashFrame(const wxBitmap& picture, const wxRect& area)
    : Frame(nullptr, {}, wxDefaultSize, wxBORDER_NONE | wxFRAME_NO_TASKBAR | wxSTAY_ON_TOP, "splash"),
      fading(this) {
    auto* sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(new wxStaticBitmap(this, wxID_ANY, picture));
    SetSizerAndFit(sizer);
    SetSize(wxRect(GetSize()).CentreIn(area));
    Bind(wxEVT_TIMER, [this](wxTimerEvent&) { fade(); });
    // Without `Skip`, the toolkit's own handler, which would destroy the window at once, doesn't
    // run.
    Bind(wxEVT_CLOSE_WINDOW, [this](wxCloseEvent& event) {
        if (event.CanVeto() && CanSetTransparent()) {
            fading.Start(stepMilliseconds);
        } else {
            dismiss();
        }
    });
    Show();
}

void SplashFrame::fade() {
    opacity -= stepPercent;
    if (opacity > 0) {
        // The first tick leaves 95 percent, which gives 95 * 255 / 100 = 242.
        SetTransparent(static_cast<wxByte>(opacity * 255 / 100));
    } else {
        dismiss();
    }
}

void SplashFrame::dismiss() {
    // A hidden window has already been dismissed.
    if (!IsShown()) return;
    fading.Stop();
    Hide();
    destroyLater(this);
    dismissed.emit();
}

} // namespace qwx
