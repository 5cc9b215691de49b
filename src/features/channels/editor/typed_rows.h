#pragma once

class wxKeyEvent;

namespace qwx {
class AbstractModelGrid;
}

/// Handles a key in a table that has an empty row at its end. Enter goes to the next row, in the column where
/// the typing began. Tab goes from the end of a new row to another new one. Typing without a selection goes
/// into the empty row. Returns false if the table still has to handle the key.
bool takeRowKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid);

/// Marks a row that the user has just inserted between others as a new one. From there, Enter and Tab lead to
/// another new row, and not to the row below.
void beginRow(const qwx::AbstractModelGrid& grid, int row);
