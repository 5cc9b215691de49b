/*
 * Searches the texts of one column downwards from a given row. The select functions hand the
 * result to selectCell, which turns -1 into false.
 */
#include "widgets/grid/row_search.h"

#include "widgets/grid/abstract_grid.h"

namespace qwx {

namespace {

bool selectCell(AbstractGrid& grid, int row, int column) {
    if (row < 0) return false;
    const quor::Guard guard(&grid);
    grid.setSelection(quor::ModelSelection(grid.indexOf(row, column)));
    // Selecting and revealing may each destroy the grid, so the guard is checked twice. The result
    // stays true, as a row was found.
    if (guard.isAlive()) grid.revealSelection();
    if (guard.isAlive()) grid.SetFocus();
    return true;
}

} // namespace

int findRowStartingWith(const AbstractGrid& grid, const quor::String& text, int column, int first) {
    for (int row = first; row < grid.rowCount(); ++row) {
        // A cell shorter than the text is compared whole, and so can't match.
        if (grid.cellText(row, column).Left(text.length()).IsSameAs(text, false)) return row;
    }
    return -1;
}

int findRow(const AbstractGrid& grid, const quor::String& text, int column, int first) {
    for (int row = first; row < grid.rowCount(); ++row) {
        quor::String cell = grid.cellText(row, column);
        // Only the cell loses its trailing spaces: a cell "Name " matches the text "Name", but a
        // cell "Name" doesn't match the text "Name ".
        cell.trimRight();
        if (cell.IsSameAs(text, false)) return row;
    }
    return -1;
}

bool selectRowStartingWith(AbstractGrid& grid, const quor::String& text, int column, int first) {
    return selectCell(grid, findRowStartingWith(grid, text, column, first), column);
}

bool selectRow(AbstractGrid& grid, const quor::String& text, int column, int first) {
    return selectCell(grid, findRow(grid, text, column, first), column);
}

} // namespace qwx
