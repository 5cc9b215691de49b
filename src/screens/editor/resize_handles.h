#pragma once

#include <array>

#include <wx/gdicmn.h>

#include "gauges/gauge_drag.h"

class wxDC;

/// The frame around a selection, with a square to drag at each side and corner. Lengths are in pixels of the
/// window.
class ResizeHandles {
  public:
    static constexpr int handleSize = 7;

    struct Handle {
        GaugeEdges edges;
        wxRect rect;

        wxStockCursor cursor() const;
    };

    ResizeHandles();

    /// Places the frame and the handles around a rectangle.
    void layout(const wxRect& rect);
    /// Returns the handle at a point, or null.
    const Handle* hitTest(wxPoint point) const;
    const wxRect& outerRect() const { return outer; }
    void draw(wxDC& dc) const;

  private:
    std::array<Handle, 8> handles;
    wxRect outer;
};

/// Returns a rectangle after some of its edges were dragged. It keeps at least one pixel in each direction.
wxRect draggedRect(const wxRect& start, GaugeEdges edges, wxPoint way);
