#pragma once

#include "widgets/grid/grid_cell.h"

class wxWindow;

namespace qwx {

class AbstractGrid;

/// Returns the table in whose cell the control is, or null.
AbstractGrid* tableAround(const wxWindow& control);

/// Ends the edit in this editor's cell after the current event, so that the table gets the next key. Does
/// nothing if the editor is in no cell.
void endEditSoon(wxWindow& editor);
/// Makes Enter, and a choice from a list or a dialog, end the edit in this editor's cell, so that the table
/// gets the next key.
void endEditWhenConfirmed(wxWindow& editor);
/// Sends the event by which the toolkit's boxes report a choice. Call when the user has chosen from the
/// control's own list or dialog.
void tellChoice(wxWindow& control);

/// Ends the edit, and selects the cell in the given column of the row below (1) or above (-1). If the end of
/// the edit sorts the rows, the cell is selected in the row's new place. Below the last row, selects the row
/// that the edit has added, if there is one.
void goToNextRow(AbstractGrid& table, int step, int column);

/// Selects the cell that is now in the place of the first removed one, or the last row. Call when the whole
/// selection has been removed.
void selectAfterRemoval(AbstractGrid& table, GridCell place);

} // namespace qwx
