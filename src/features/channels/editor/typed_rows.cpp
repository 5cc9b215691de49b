/*
 * Leads the keyboard through a grid that ends in an empty row: text typed without a selection goes
 * there, and Enter or Tab in an open editor moves on to the next entry.
 */
#include "features/channels/editor/typed_rows.h"

#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"

static void selectLastRow(qwx::AbstractModelGrid& grid, int column) {
    grid.setSelection(quor::ModelSelection(grid.indexOf(grid.rowCount() - 1, column)));
}

bool takeRowKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid, bool isNewRow) {
    const wxChar typed = event.GetUnicodeKey();
    const bool isText = typed > ' ' && typed != WXK_DELETE && !event.HasModifiers();
    if (isText && grid.selection().isEmpty() && grid.rowCount() > 0) {
        selectLastRow(grid, 0);
        return false; // the grid still has to type the text there
    }
    const int key = event.GetKeyCode();
    const bool isEnter = key == WXK_RETURN || key == WXK_NUMPAD_ENTER;
    // Tab is handled only in the last column of an inserted row.
    const bool isTab = key == WXK_TAB && isNewRow && grid.editedCell().column == grid.columnCount() - 1;
    if ((!isEnter && !isTab) || event.HasAnyModifiers() || !grid.openEditor()) return false;

    // Leaving the cell ends its edit, which may delete the grid.
    const quor::Guard guard(&grid);
    const int column = isTab ? 0 : grid.firstEditedColumn();
    goToNextRow(grid, 1, column);
    if (!guard.isAlive() || grid.openEditor()) return true; // the text was refused
    // The next row is an existing point here, so the selection goes on to the empty row.
    if (isNewRow) selectLastRow(grid, column);
    if (isTab && guard.isAlive()) grid.editCurrentCell(true);
    return true;
}
