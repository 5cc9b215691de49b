#pragma once

#include <wx/gdicmn.h>

class wxBitmap;
class wxDC;
class wxGraphicsBitmap;

namespace qwx {

/// Paints a zoomed picture in a window. The pixels stay sharp at the picture's own size, and from twice that
/// size. At other sizes, they are smoothed.
class CanvasPainter {
  public:
    /// The context must have no scale. Its origin is kept.
    explicit CanvasPainter(wxDC& dc) : dc(dc) {}

    /// Sets the scale, and the position of the picture's upper left corner.
    void setTransform(double newScale, wxRealPoint newOrigin);
    /// Returns the area in which a part of the picture is painted.
    wxRect toDevice(const wxRect& rect) const;

    void clear(const wxColour& colour);
    /// Paints the picture. `smoothed` can keep data for the next call; it must be a null bitmap at first.
    void drawBitmap(const wxBitmap& bitmap, wxGraphicsBitmap* smoothed = nullptr);

  private:
    wxDC& dc;
    double scale = 1;
    wxRealPoint origin;
};

} // namespace qwx
