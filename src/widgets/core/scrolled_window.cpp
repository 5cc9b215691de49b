/*
 * Gives a panel scroll bars and a themed border, and hands its tooltip on to the window that it
 * scrolls.
 */
#include "widgets/core/scrolled_window.h"

#include <wx/tooltip.h>

#include "widgets/core/themed_border.h"

namespace qwx {

namespace {

// A style that names one direction keeps to it: wxVSCROLL alone stays vertical, while 0 gets both.
long scrolledStyle(long style) {
    style = themedBorderStyle(style);
    return style & (wxHSCROLL | wxVSCROLL) ? style : style | wxHSCROLL | wxVSCROLL;
}

} // namespace

ScrolledWindow::ScrolledWindow(wxWindow* parent, long style, const quor::String& name)
    : wxScrolled<wxPanel>(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, scrolledStyle(style), name) {}

void ScrolledWindow::setScrollBarsShown(bool shown) {
    const auto visibility = shown ? wxSHOW_SB_DEFAULT : wxSHOW_SB_NEVER;
    ShowScrollbars(visibility, visibility);
}

wxPoint ScrolledWindow::viewOriginPixels() const {
    return CalcUnscrolledPosition({0, 0});
}

void ScrolledWindow::DoSetToolTip(wxToolTip* tip) {
    wxScrolled<wxPanel>::DoSetToolTip(tip);
    auto* target = GetTargetWindow();
    // Each window owns its tooltip, so the target needs a copy, not the same pointer.
    if (target != this) target->SetToolTip(tip ? new wxToolTip(tip->GetTip()) : nullptr);
}

} // namespace qwx
