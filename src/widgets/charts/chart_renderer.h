#pragma once

#include <memory>
#include <vector>

#include <wx/dcmemory.h>
#include <wx/geometry.h>
#include <wx/graphics.h>

#include "framework/base/colour.h"
#include "framework/base/string.h"

namespace qwx {

/// Draws a chart on a bitmap while it lives: curves smoothly, frames and axes on whole pixels. Pen, brush and
/// font stay until they are set again.
class ChartRenderer {
  public:
    explicit ChartRenderer(wxBitmap& target);

    /// For lines and frames; whole pixels are always one wide.
    void setPen(quor::ColourRgba colour, double width = 1);
    void setBrush(quor::ColourRgba colour);
    void setFont(const wxFont& font, quor::ColourRgba colour);
    /// Nothing is drawn outside. Replaces the rectangle that was set before.
    void setClip(const wxRect& area);

    void fillRect(const wxRect& area);
    /// Inside the area, along its edges.
    void drawFrame(const wxRect& area);
    void drawRow(int left, int right, int y);
    void drawColumn(int x, int top, int bottom);
    /// One line through all points.
    void drawLines(const std::vector<wxPoint2DDouble>& points);

    /// The position is the top left corner, or the bottom left one of a text that is read upwards.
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
