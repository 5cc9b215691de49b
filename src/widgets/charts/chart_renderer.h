#pragma once

#include <memory>
#include <vector>

#include <wx/dcmemory.h>
#include <wx/geometry.h>
#include <wx/graphics.h>

#include "framework/base/colour.h"
#include "framework/base/string.h"

namespace qwx {

/// Draws a chart on a bitmap. Destroy the renderer before using the bitmap. Curves are smooth; frames and
/// axes are drawn on whole pixels.
class ChartRenderer {
  public:
    explicit ChartRenderer(wxBitmap& target);

    /// Sets the pen for lines and frames. The width only applies to `drawLines`.
    void setPen(quor::ColourRgba colour, double width = 1);
    void setBrush(quor::ColourRgba colour);
    void setFont(const wxFont& font, quor::ColourRgba colour);
    /// Limits drawing to an area, which replaces the last one.
    void setClip(const wxRect& area);

    void fillRect(const wxRect& area);
    /// Draws a frame just inside the area's edges.
    void drawFrame(const wxRect& area);
    void drawRow(int left, int right, int y);
    void drawColumn(int x, int top, int bottom);
    /// Draws one line through all points.
    void drawLines(const std::vector<wxPoint2DDouble>& points);

    /// Draws a text. The position is its upper left corner, or its lower left corner if it is read from
    /// bottom to top.
    void drawText(const quor::String& text, wxPoint position, bool isUpright = false);
    wxSize textExtent(const quor::String& text) const;

  private:
    void fillWith(quor::ColourRgba colour, const wxRect& area);

    wxMemoryDC context;
    std::unique_ptr<wxGraphicsContext> graphics;
    quor::ColourRgba pen;
    quor::ColourRgba brush;
    double penWidth = 1;
};

} // namespace qwx
