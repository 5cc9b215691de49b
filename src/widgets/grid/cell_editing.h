#pragma once

#include "framework/base/flags.h"
#include "widgets/grid/grid_cell.h"

class wxKeyEvent;
class wxWindow;

namespace qwx {

/// What begins to edit a cell.
enum class EditTrigger {
    MouseDown = 0x01,
    SelectedMouseDown = 0x02, ///< only on a cell that was selected before
    DoubleClick = 0x04,
    AfterDoubleClick = 0x08, ///< a press on a selected cell that follows a double click
    Key = 0x10,              ///< Enter or F2
    Click = 0x20,
    SelectedClick = 0x40,
    Typing = 0x80, ///< what is typed goes into the editor
    Usual = SelectedMouseDown | DoubleClick | Key
};
using EditTriggers = quor::Flags<EditTrigger>;
constexpr EditTriggers operator|(EditTrigger left, EditTrigger right) {
    return EditTriggers(left) | right;
}

/// The editor that a grid has open in one of its cells: when it opens and closes, where it stands, and what
/// Tab and Escape do in it. The grid says how it is made.
class CellEditing {
  public:
    explicit CellEditing(AbstractGrid& grid) : grid(grid) {}

    EditTriggers triggers = EditTrigger::Usual;

    /// Null while no cell is edited.
    wxWindow* editor() const { return window; }
    /// The one that is edited, or was last.
    const TrackedCell& cell() const { return edited; }

    // After each of these, the grid may be gone.

    /// Null when the cell can't be edited.
    wxWindow* open(GridCell cell, bool focus);
    void end(bool commit);
    /// Goes on to the next (1) or the previous (-1) cell that can be edited; false at the end.
    bool openNeighbour(int step);
    void onPress(const GridCellHit& hit);
    void onClick(const GridCellHit& hit);
    void onDoubleClick(const GridCellHit& hit);
    /// Keys of the editor come here before it gets them.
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
    bool wasPressedCellSelected = false;
};

/// Whether the menus may wait for a key.
bool mayBeShortcut(const wxKeyEvent& event);

} // namespace qwx
