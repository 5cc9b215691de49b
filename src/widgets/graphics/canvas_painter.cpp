/*
 * Draws a zoomed bitmap on a device context, through a graphics context if the scale needs
 * smoothing, and otherwise directly. The transform has to be set first, as both ways take the
 * target area from it.
 */
#include "widgets/graphics/canvas_painter.h"

#include <wx/bitmap.h>
#include <wx/dc.h>
#include <wx/graphics.h>

namespace qwx {

void CanvasPainter::setTransform(double newScale, wxRealPoint newOrigin) {
    scale = newScale;
    origin = newOrigin;
}

// Fractions are cut off. With scale 0.5 and origin (10, 10), the rectangle (4, 6, 20, 8) becomes
// (12, 13, 10, 4).
wxRect CanvasPainter::toDevice(const wxRect& rect) const {
    return {int(rect.x * scale + origin.x), int(rect.y * scale + origin.y), int(rect.width * scale),
            int(rect.height * scale)};
}

void CanvasPainter::clear(const wxColour& colour) {
    dc.SetBackground(colour);
    dc.Clear();
}

void CanvasPainter::drawBitmap(const wxBitmap& bitmap, wxGraphicsBitmap* smoothed) {
    const wxRect area = toDevice(wxRect(bitmap.GetSize()));
    if (area.IsEmpty()) return;
    // Graphics contexts always smooth a bitmap, and device contexts never do.
    wxGraphicsContext* const smoothing = scale == 1 || scale >= 2 ? nullptr : dc.GetGraphicsContext();
    // The kept bitmap is made once and then used instead of `bitmap`, so the caller must pass a
    // null one again after the picture changes.
    if (smoothing && smoothed) {
        if (smoothed->IsNull()) *smoothed = smoothing->CreateBitmap(bitmap);
        return smoothing->DrawBitmap(*smoothed, area.x, area.y, area.width, area.height);
    }
    if (smoothing) return smoothing->DrawBitmap(bitmap, area.x, area.y, area.width, area.height);

    // The picture's position is added to the existing origin, which is put back afterwards. The
    // scale goes back to 1, not to an earlier value.
    const wxPoint before = dc.GetDeviceOrigin();
    dc.SetDeviceOrigin(before.x + area.x, before.y + area.y);
    dc.SetUserScale(scale, scale);
    dc.DrawBitmap(bitmap, 0, 0, true);
    dc.SetUserScale(1, 1);
    dc.SetDeviceOrigin(before.x, before.y);
}

} // namespace qwx
