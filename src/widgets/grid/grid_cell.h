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

/// A cell that is followed while rows are added, removed and moved. Use it if the rows may change before the
/// cell is used. For example, the end of an edit may sort them.
class TrackedCell {
  public:
    TrackedCell() = default;
    TrackedCell(const AbstractGrid& grid, GridCell cell);

    /// The cell's present place. Invalid if it isn't shown.
    GridCell cell() const;
    /// The cell's index in the grid's root model; invalid if it has been removed.
    quor::ModelIndex rootIndex() const;
    /// True if the cell has been removed from the model.
    bool isGone() const;

  private:
    quor::GuardedPtr<const AbstractGrid> grid;
    quor::GuardedPtr<quor::Model> root;
    std::shared_ptr<const quor::ModelSelection> tracked; // null without a model
    GridCell place;
};

/// The cell at which a mouse event happens, or the nearest cell if the mouse is outside of all cells.
class GridCellHit {
  public:
    /// `offset` is the mouse's distance from the cell's upper left corner.
    GridCellHit(const AbstractGrid& grid, TrackedCell cell, wxPoint offset, const wxMouseEvent& event)
        : event(&event), grid(grid), hit(std::move(cell)), offset(offset) {}

    /// Its position is relative to the viewport.
    const wxMouseEvent* event;
    /// True if the mouse is below the last row.
    bool isBelowRows = false;

    GridCell cell() const { return hit.cell(); }
    int row() const { return cell().row; }
    int column() const { return cell().column; }
    const TrackedCell& tracked() const { return hit; }
    /// The mouse's position in the grid's content, which moves with the cell.
    wxPoint position() const;

  private:
    const AbstractGrid& grid;
    TrackedCell hit;
    wxPoint offset;
};

} // namespace qwx
