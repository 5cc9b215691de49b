#pragma once

#include "widgets/grid/grid_cell.h"

class wxTextEntry;
class wxWindow;

namespace qwx {

class AbstractGrid;

/// Returns the table in whose cell the control is, or null.
AbstractGrid* tableAround(const wxWindow& control);

/// Ends the edit in this editor's cell after the current event. Does nothing if the editor is in no cell.
void endEditSoon(wxWindow& editor);
/// Makes Enter, and a choice from a list or a dialog, end the edit in this editor's cell.
void endEditWhenConfirmed(wxWindow& editor);
/// Sends the event by which the toolkit's boxes report a choice. Call when the user has chosen from the
/// control's own list or dialog.
void tellChoice(wxWindow& control);

/// Takes the text that is typed in the open cell. Call this function before a key leaves the cell. Returns
/// false if the text was refused: it stays there, and what the user types next is added to it.
bool takeTypedText();
/// Prepares a text that its field can't read for what the user types next. Returns false if the text is
/// empty: then the cell gets its value back.
bool keepUnreadText(wxTextEntry& field);

/// Ends the edit, and selects the cell in the given column of the row below (1) or above (-1). The row below
/// may be a row that the edit has just added. Does nothing if the typed text is refused.
void goToNextRow(AbstractGrid& table, int step, int column);

/// Selects the cell that is now in place of the first removed cell, or in the last row. Call when the whole
/// selection has been removed.
void selectAfterRemoval(AbstractGrid& table, GridCell place);

} // namespace qwx
