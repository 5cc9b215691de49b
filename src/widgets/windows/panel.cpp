/*
 * Routes a panel's colours through two themed members, whose callbacks pass each colour to the
 * base class and repaint. A focus rule either leaves the choice of who gets the focus to the
 * toolkit or overrides it. For panels that show the focus, the application's focus signal leads to
 * `onFocusChanged`, which compares `isFocused` with the last known state and repaints only when
 * they differ.
 */
#include "widgets/windows/panel.h"

#include <algorithm>

#include <wx/dcclient.h>

#include "widgets/windows/app.h"

namespace qwx {

Panel::Panel(wxWindow* parent, long style, const quor::String& name)
    : wxPanel(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, style, name),
      background(SmartColour(wxSYS_COLOUR_BTNFACE),
                 [this](const wxColour& colour) {
                     // Calls the base class, as the panel's own setter would assign to
                     // `background` again.
                     wxPanel::SetBackgroundColour(colour);
                     Refresh();
                 }),
      foreground(SmartColour(wxSYS_COLOUR_BTNTEXT), [this](const wxColour& colour) {
          wxPanel::SetForegroundColour(colour);
          m_inheritFgCol = false; // otherwise children would keep this colour when the theme changes
          Refresh();
      }) {}

void Panel::setBackgroundSmartColour(const SmartColour& colour) {
    background = colour;
}

void Panel::setForegroundSmartColour(const SmartColour& colour) {
    foreground = colour;
}

bool Panel::SetBackgroundColour(const wxColour& colour) {
    background = colour.IsOk() ? SmartColour(colour) : SmartColour(wxSYS_COLOUR_BTNFACE);
    return true;
}

bool Panel::SetForegroundColour(const wxColour& colour) {
    foreground = colour.IsOk() ? SmartColour(colour) : SmartColour(wxSYS_COLOUR_BTNTEXT);
    return true;
}

void Panel::SetCanFocus(bool canFocus) {
    // Under a fixed rule, the toolkit's value is ignored, so that adding a child can't change the
    // answer.
    wxPanel::SetCanFocus(focusRule == FocusRule::ChildrenDecide ? canFocus : AcceptsFocus());
}

void Panel::setFocusRule(FocusRule rule) {
    focusRule = rule;
    SetCanFocus(AcceptsFocus());
}

bool Panel::AcceptsFocus() const {
    return focusRule == FocusRule::ChildrenDecide ? wxPanel::AcceptsFocus() : focusRule == FocusRule::Accepts;
}

/// The Tab key skips a panel without focusable children, such as a heading.
bool Panel::AcceptsFocusFromKeyboard() const {
    if (focusRule != FocusRule::ChildrenDecide) return AcceptsFocus();
    return std::ranges::any_of(GetChildren(), &wxWindow::AcceptsFocusRecursively);
}

void Panel::SetFocus() {
    if (focusRule == FocusRule::Accepts) {
        // The base class would pass the focus on to a child.
        SetFocusIgnoringChildren();
    } else {
        wxPanel::SetFocus();
    }
}

void Panel::setFocusBorder(bool shown) {
    focusBorder.disconnect();
    if (!shown) return;
    // Notes the present state, so that the first signal repaints only after a real change.
    wasFocused = isFocused();
    focusBorder = App::focusChanged().connect(this, &Panel::onFocusChanged);
}

void Panel::setFocusInside(bool counts) {
    focusInside = counts;
}

bool Panel::isFocused() const {
    const wxWindow* const focus = FindFocus();
    return focus == this || (focusInside && focus && IsDescendant(const_cast<wxWindow*>(focus)));
}

void Panel::showFocusFrame() {
    // Comes before `setFocusBorder`, which notes the result of `isFocused`, and that depends on
    // this flag.
    setFocusInside(true);
    setFocusBorder(true);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) {
        wxPaintDC dc(this);
        paintFocusFrame(dc);
    });
}

void Panel::paintFocusFrame(wxDC& dc) const {
    if (!isFocused()) return;
    dc.SetPen(systemColour(wxSYS_COLOUR_HIGHLIGHT));
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    dc.DrawRectangle(GetClientSize());
}

void Panel::onFocusChanged() {
    const bool focused = isFocused();
    if (focused == wasFocused) return;
    wasFocused = focused;
    Refresh();
}

void layoutFromTop(wxWindow* window) {
    if (window->IsBeingDeleted()) return;
    // Parents come first, so that each window arranges its children within the size that its own
    // parent has just given it.
    if (!window->IsTopLevel() && window->GetParent()) layoutFromTop(window->GetParent());
    window->Layout();
}

} // namespace qwx
