#pragma once

#include <vector>

#include <wx/gdicmn.h>

#include "gauges/types/bar_scale.h"

/// Where the bars of a bar tacho stand, from the gauge's top left corner. They widen from left to right, and
/// in an arc they also rise and grow.
class BarTachoLayout {
  public:
    /// Between two bars, or at an end of the row.
    struct Boundary {
        wxPoint bottom;
        wxPoint top;
        double value;
    };

    /// It takes any scale. `labelRoom` is kept free below a rectangular row.
    BarTachoLayout(const BarScale& stored, wxSize size, bool isRectangular, int labelRoom);

    /// The one that is drawn: ascending, and of more than one segment.
    const BarScale& scale() const { return drawn; }
    /// A last one may stand for a part of a segment.
    int barCount() const { return static_cast<int>(edges.size()) - 1; }
    int wholeSegments() const { return static_cast<int>(segments); }
    /// From 0 to `barCount`.
    const Boundary& boundary(int index) const { return edges[index]; }

    /// How far a value fills the row: up to the last boundary that it has reached, or also between two.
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
