#include "widgets/layout/scrolled_window.h"

#include <algorithm>

#include <wx/tooltip.h>
#include <wx/utils.h>
#include <wx/weakref.h>

#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"
#include "widgets/windows/app.h"
#include "widgets/windows/themed_border.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

namespace {

constexpr long anyFrame = wxBORDER_SIMPLE | wxBORDER_RAISED | wxBORDER_SUNKEN | wxBORDER_THEME;

long scrolledStyle(long style) {
    style = themedBorderStyle(style);
    if (style & anyFrame) style = (style & ~wxBORDER_MASK) | wxBORDER_SIMPLE;
    return style & (wxHSCROLL | wxVSCROLL) ? style : style | wxHSCROLL | wxVSCROLL;
}

wxColour borderColour() {
    return themeMode() == ThemeMode::Dark ? wxColour(62, 62, 66) : systemColour(wxSYS_COLOUR_BTNSHADOW);
}

/// Returns the nearest origin along one axis, in pixels, that shows the whole part. If the part doesn't fit
/// into the view, the origin stays.
int revealingOrigin(int origin, int viewLength, int start, int length) {
    if (length > viewLength) return origin;
    return start < 0 ? origin + start : origin + std::max(start + length - viewLength, 0);
}

/// Scrolls to the focused window. The toolkit does that only for direct children. A table that gets the focus
/// back from a cell's editor must not move.
void revealFocus(ScrolledWindow& window, const wxWindow* last, wxWindow* focused) {
    if (focused == &window || isInside(last, focused)) return;
    const bool isPart = focused && window.IsDescendant(focused);
    if (isPart && window.GetTargetWindow() == &window && !wxGetMouseState().LeftIsDown())
        window.reveal(*focused);
}

} // namespace

ScrolledWindow::ScrolledWindow(wxWindow* parent, long style, const quor::String& name)
    : wxScrolled<wxPanel>(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, scrolledStyle(style), name) {
    if (HasFlag(wxBORDER_SIMPLE)) gtk::setBorderColour(*this, borderColour);
    App::focusChanged().connect(
        this, [this, holder = wxWeakRef<wxWindow>()](wxWindow* last, wxWindow* focused) mutable {
            if (!focused || wxGetTopLevelParent(focused) != wxGetTopLevelParent(this)) return;
            // When a dialog gives the focus back, the window must not scroll.
            const bool isReturned = focused == holder;
            holder = focused;
            if (!isReturned) revealFocus(*this, last, focused);
        });
}

void ScrolledWindow::setScrollBarsShown(bool shown) {
    const auto visibility = shown ? wxSHOW_SB_DEFAULT : wxSHOW_SB_NEVER;
    ShowScrollbars(visibility, visibility);
}

wxPoint ScrolledWindow::viewOriginPixels() const {
    return CalcUnscrolledPosition({0, 0});
}

void ScrolledWindow::reveal(const wxWindow& part) {
    if (!IsShownOnScreen()) return; // the toolkit doesn't know the places of hidden windows
    const wxPoint place = ScreenToClient(part.GetScreenPosition()), origin = viewOriginPixels();
    const wxSize size = part.GetSize(), view = GetClientSize();
    const wxPoint wanted(revealingOrigin(origin.x, view.x, place.x, size.x),
                         revealingOrigin(origin.y, view.y, place.y, size.y));
    int stepX = 0, stepY = 0;
    GetScrollPixelsPerUnit(&stepX, &stepY);
    const auto steps = [](int from, int to, int step) {
        return step == 0 || from == to ? wxDefaultCoord : to > from ? (to + step - 1) / step : to / step;
    };
    Scroll(steps(origin.x, wanted.x, stepX), steps(origin.y, wanted.y, stepY));
}

/// Moves the children itself, as GTK complains when the toolkit scrolls hidden children.
void ScrolledWindow::ScrollWindow(int dx, int dy, const wxRect* area) {
    if (GetChildren().empty()) return wxScrolled<wxPanel>::ScrollWindow(dx, dy, area);
    for (wxWindow* const child : GetChildren())
        if (!child->IsTopLevel()) child->Move(child->GetPosition() + wxPoint(dx, dy), wxSIZE_ALLOW_MINUS_ONE);
    Refresh();
}

bool ScrolledWindow::ShouldScrollToChildOnFocus(wxWindow* child) {
    return !wxGetMouseState().LeftIsDown() && wxScrolled<wxPanel>::ShouldScrollToChildOnFocus(child);
}

void ScrolledWindow::DoSetToolTip(wxToolTip* tip) {
    wxScrolled<wxPanel>::DoSetToolTip(tip);
    auto* target = GetTargetWindow();
    if (target != this) target->SetToolTip(tip ? new wxToolTip(tip->GetTip()) : nullptr);
}

} // namespace qwx
