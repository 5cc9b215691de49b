#pragma once

#include "framework/base/flags.h"
#include "widgets/grid/grid_cell.h"

class wxKeyEvent;
class wxWindow;

namespace qwx {

/// The actions of the user that open a cell's editor.
enum class EditTrigger {
    MouseDown = 0x01,
    SelectedMouseDown = 0x02, ///< a press on a cell that is already selected
    DoubleClick = 0x04,
    AfterDoubleClick = 0x08, ///< a press on a selected cell soon after a double click
    Key = 0x10,              ///< Enter or F2
    Click = 0x20,
    SelectedClick = 0x40,
    Typing = 0x80, ///< typing a character, which goes into the editor
    Usual = SelectedMouseDown | DoubleClick | Key
};
using EditTriggers = quor::Flags<EditTrigger>;
constexpr EditTriggers operator|(EditTrigger left, EditTrigger right) {
    return EditTriggers(left) | right;
}

/// Opens and closes the editor of a grid's cells, places it, and handles Tab and Escape in it. The grid
/// creates the editor.
class CellEditing {
  public:
    explicit CellEditing(AbstractGrid& grid) : grid(grid) {}

    EditTriggers triggers = EditTrigger::Usual;

    /// Returns null if no cell is being edited.
    wxWindow* editor() const { return window; }
    /// The cell that is being edited, or was edited last.
    const TrackedCell& cell() const { return edited; }
    /// The column in which the user began to edit the row. Tab may have led on from there.
    int firstColumn() const { return startColumn; }

    // Each of these functions may destroy the grid.

    /// Opens the editor of a cell. Returns null if the cell can't be edited.
    wxWindow* open(GridCell cell, bool focus);
    void end(bool commit);
    /// Edits the next (1) or the previous (-1) cell that can be edited. Returns false if there is none.
    bool openNeighbour(int step);
    void onPress(const GridCellHit& hit);
    void onClick(const GridCellHit& hit);
    void onDoubleClick(const GridCellHit& hit);
    /// Handles the editor's keys before the editor does.
    void onKey(wxKeyEvent& event);

    void updatePosition();

  private:
    void close(wxWindow* closing, bool commit);
    void onClosed();
    void repaintCell();
    void cancel(const wxKeyEvent& escape);
    GridCell startOfMove() const;

    AbstractGrid& grid;
    wxWindow* window = nullptr;
    TrackedCell edited;
    int startColumn = -1;
    bool wasPressedCellSelected = false;
};

/// True if the key may be a shortcut of a menu.
bool mayBeShortcut(const wxKeyEvent& event);

} // namespace qwx
