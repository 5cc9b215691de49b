#pragma once

#include <wx/gdicmn.h>

class wxBitmap;
class wxDC;
class wxGraphicsBitmap;

namespace qwx {

/// Paints a zoomed picture, for one pass. At its own size, and from twice that on, its pixels stay sharp;
/// otherwise they are smoothed. The effort depends on the window's size, not on the zoom.
class CanvasPainter {
  public:
    /// The context has no scale of its own, and is left as it was.
    explicit CanvasPainter(wxDC& dc) : dc(dc) {}

    /// The picture's corner stands at the origin.
    void setTransform(double newScale, wxRealPoint newOrigin);
    /// Where a part of the picture is painted.
    wxRect toDevice(const wxRect& rect) const;

    void clear(const wxColour& colour);
    /// Who paints the same picture again and again keeps what is smoothed for it, null at first.
    void drawBitmap(const wxBitmap& bitmap, wxGraphicsBitmap* smoothed = nullptr);

  private:
    wxDC& dc;
    double scale = 1;
    wxRealPoint origin;
};

} // namespace qwx
