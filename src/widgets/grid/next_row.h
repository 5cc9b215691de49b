#pragma once

#include "widgets/grid/grid_cell.h"

class wxWindow;

namespace qwx {

class AbstractGrid;

/// The table in whose cell the control stands, or null.
AbstractGrid* tableAround(const wxWindow& control);

/// Ends the edit, and selects the cell of that column in the row that stood above or below, by -1 or 1: what
/// is typed next is for that one, wherever the end of the edit sorts the rows. Below the last one it is the
/// row that has come by the edit, if there is one.
void goToNextRow(AbstractGrid& table, int step, int column);

/// When all that was selected has been removed: selects what has come to its first cell, or the last row.
void selectAfterRemoval(AbstractGrid& table, GridCell place);

} // namespace qwx
