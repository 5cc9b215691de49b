#include "widgets/dragging/area_hint.h"

#include <wx/dcclient.h>

namespace qwx {

namespace {

constexpr wxByte hintOpacity = 159;
constexpr int outlineWidth = 3;

} // namespace

AreaHint::AreaHint(wxWindow* window) : DragOverlay(window, "AreaHint", hintOpacity) {
    setBackgroundSmartColour(SmartColour(wxSYS_COLOUR_HIGHLIGHT));
    SetSize(window->GetScreenRect());
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) {
        wxPaintDC dc(this);
        dc.SetBrush(*wxTRANSPARENT_BRUSH);
        dc.SetPen(*wxBLACK_PEN);
        dc.DrawRectangle(area);
    });
}

void AreaHint::mark(const wxRect& newArea) {
    area = newArea;
    if (area.IsEmpty()) {
        Hide();
        return;
    }
    SetShape(shape());
    Refresh();
    Update();
    Show();
}

wxRegion AreaHint::shape() {
    wxRegion region(area);
    // Without transparency, only an outline is drawn, as a solid hint would hide the window.
    if (!CanSetTransparent()) region.Subtract(wxRect(area).Deflate(outlineWidth));
    return region;
}

} // namespace qwx
