#pragma once

class wxKeyEvent;

namespace qwx {
class AbstractModelGrid;
}

/// Enter in a table with an empty row at its end: it leads to the next row, below the cell where typing in
/// this one began, and Tab from a new row to another new one. False for all else. What is typed while nothing
/// is selected begins the empty row.
bool takeRowKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid);

/// The row that the user has just added between others is a new one like that at the end: behind it he goes
/// on to the next new one, and doesn't replace the row below.
void beginRow(const qwx::AbstractModelGrid& grid, int row);
