#pragma once

#include "widgets/grid/grid_cell.h"

class wxWindow;

namespace qwx {

class AbstractGrid;

/// The table in whose cell the control stands, or null.
AbstractGrid* tableAround(const wxWindow& control);

/// Ends the edit of the cell in which the control stands, if it does, once its value has been taken: the next
/// key is for the table.
void endEditSoon(wxWindow& editor);
/// Enter ends the edit of the cell, and so does a choice out of a list or a dialog: the next key is for the
/// table. For an editor whose owner doesn't see to that.
void endEditWhenConfirmed(wxWindow& editor);
/// For a control whose user has chosen out of its list or dialog: tells of it as the toolkit's boxes do.
void tellChoice(wxWindow& control);

/// Ends the edit, and selects the cell of that column in the row that stood above or below, by -1 or 1: what
/// is typed next is for that one, wherever the end of the edit sorts the rows. Below the last one it is the
/// row that has come by the edit, if there is one.
void goToNextRow(AbstractGrid& table, int step, int column);

/// When all that was selected has been removed: selects what has come to its first cell, or the last row.
void selectAfterRemoval(AbstractGrid& table, GridCell place);

} // namespace qwx
