#pragma once

#include <memory>

#include <wx/gdicmn.h>

#include "framework/base/guarded_object.h"
#include "framework/models/model_index.h"

class wxMouseEvent;

namespace quor {
class Model;
class ModelSelection;
} // namespace quor

namespace qwx {

class AbstractGrid;

struct GridCell {
    int row = -1;
    int column = -1;

    bool isValid() const { return row >= 0 && column >= 0; }
    bool operator==(const GridCell&) const = default;
};

/// A cell that stays the same one while the rows of its grid come, go and change their places. Whoever acts
/// on a cell after anything else may have happened holds on to it by this: the end of an edit sorts the rows,
/// other windows change them.
class TrackedCell {
  public:
    TrackedCell() = default;
    TrackedCell(const AbstractGrid& grid, GridCell cell);

    /// Where it is now. Invalid when it isn't shown.
    GridCell cell() const;
    /// In the grid's root model; the invalid index when it has gone.
    quor::ModelIndex rootIndex() const;
    /// Whether the model had it, and has it no more.
    bool isGone() const;

  private:
    quor::GuardedPtr<const AbstractGrid> grid;
    quor::GuardedPtr<quor::Model> root;
    std::shared_ptr<const quor::ModelSelection> tracked; // null for a cell of no model
    GridCell place;
};

/// The cell at which the mouse does something: the nearest one when it is outside of all.
class GridCellHit {
  public:
    /// The offset is that from the cell's corner.
    GridCellHit(const AbstractGrid& grid, TrackedCell cell, wxPoint offset, const wxMouseEvent& event)
        : event(&event), grid(grid), hit(std::move(cell)), offset(offset) {}

    /// Its position is that in the viewport.
    const wxMouseEvent* event;
    /// Whether the mouse is below the last row.
    bool isBelowRows = false;

    GridCell cell() const { return hit.cell(); }
    int row() const { return cell().row; }
    int column() const { return cell().column; }
    const TrackedCell& tracked() const { return hit; }
    /// In the grid's content, like `AbstractGrid::cellRect`. It moves with the cell.
    wxPoint position() const;

  private:
    const AbstractGrid& grid;
    TrackedCell hit;
    wxPoint offset;
};

} // namespace qwx
