/*
 * Draws the gradient from a bitmap that is kept between paints. A new gradient or a changed client
 * size makes the next paint build it again.
 */
#include "graphics/colours/colour_map_preview_panel.h"

#include <algorithm>

#include <wx/dcclient.h>
#include <wx/image.h>

ColourMapPreviewPanel::ColourMapPreviewPanel(wxWindow* parent) : Panel(parent, wxFULL_REPAINT_ON_RESIZE) {
    setFocusRule(qwx::FocusRule::Refuses);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { paint(); });
}

void ColourMapPreviewPanel::setGradient(const ColourGradient& shown) {
    gradient = shown;
    strip = wxBitmap();
    Refresh();
}

void ColourMapPreviewPanel::paint() {
    wxPaintDC dc(this);
    const wxSize size = GetClientSize();
    if (size.x <= 0 || size.y <= 0) return;
    if (!strip.IsOk() || strip.GetSize() != size) {
        wxImage row(size.x, 1);
        for (int x = 0; x < size.x; ++x) {
            // The divisor puts the last column at position 1 exactly. In a panel one pixel wide,
            // `std::max` prevents a division by zero.
            const quor::ColourRgba colour = gradient.colourAtPosition(double(x) / std::max(size.x - 1, 1));
            row.SetRGB(x, 0, colour.red, colour.green, colour.blue);
        }
        strip = wxBitmap(row.Scale(size.x, size.y));
    }
    dc.DrawBitmap(strip, 0, 0);
}
