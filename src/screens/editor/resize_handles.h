#pragma once

#include <array>

#include <wx/gdicmn.h>

#include "gauges/gauge_drag.h"

class wxDC;

/// The frame around a selection, with a square to drag at each side and corner. Lengths are the window's.
class ResizeHandles {
  public:
    static constexpr int handleSize = 7;

    struct Handle {
        GaugeEdges edges;
        wxRect rect;

        wxStockCursor cursor() const;
    };

    ResizeHandles();

    /// Puts them around the rectangle.
    void layout(const wxRect& rect);
    /// Null where there is none. Sides go before corners.
    const Handle* hitTest(wxPoint point) const;
    const wxRect& outerRect() const { return outer; }
    void draw(wxDC& dc) const;

  private:
    std::array<Handle, 8> handles;
    wxRect outer;
};

/// The rectangle whose edges were dragged so far. It keeps at least one pixel.
wxRect draggedRect(const wxRect& start, GaugeEdges edges, wxPoint way);
