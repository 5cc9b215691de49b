#pragma once

#include <vector>

#include <wx/gdicmn.h>

#include "gauges/types/bar_scale.h"

/// The positions of the bars in a bar tacho, relative to the gauge's top left corner. The bars get wider from
/// left to right. In an arc, they also stand higher and get longer.
class BarTachoLayout {
  public:
    /// The line between two bars, or at an end of the row.
    struct Boundary {
        wxPoint bottom;
        wxPoint top;
        double value;
    };

    /// Below a rectangular row, `labelRoom` pixels stay free.
    BarTachoLayout(const BarScale& stored, wxSize size, bool isRectangular, int labelRoom);

    /// Returns the scale that is drawn. It is ascending, and has more than one segment.
    const BarScale& scale() const { return drawn; }
    /// The last bar may stand for only a part of a segment.
    int barCount() const { return static_cast<int>(edges.size()) - 1; }
    int wholeSegments() const { return static_cast<int>(segments); }
    /// `index` is from 0 to `barCount`.
    const Boundary& boundary(int index) const { return edges[index]; }

    /// These return how far a value fills the row. `steppedX` returns only the places of boundaries.
    int steppedX(double value) const;
    int smoothX(double value) const;

  private:
    int boundaryX(int index) const;
    int arcOffset(int index) const;
    int arcHeight(int index) const;

    BarScale drawn;
    wxSize size;
    double segments; ///< at most 100
    std::vector<Boundary> edges;
};
