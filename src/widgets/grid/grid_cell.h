#pragma once

#include <wx/gdicmn.h>

class wxMouseEvent;

namespace qwx {

struct GridCell {
    int row = -1;
    int column = -1;

    bool isValid() const { return row >= 0 && column >= 0; }
    bool operator==(const GridCell&) const = default;
};

/// The cell at which the mouse does something: the nearest one when it is outside of all.
struct GridCellHit {
    int row;
    int column;
    /// In the grid's content, like `AbstractGrid::cellRect`.
    wxPoint position;
    /// Its position is that in the viewport.
    const wxMouseEvent* event;
};

} // namespace qwx
