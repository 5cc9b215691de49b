#include "features/channels/editor/typed_rows.h"

#include <utility>

#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"

/// The row in which the user types.
static struct TypedRow {
    quor::GuardedPtr<const qwx::AbstractModelGrid> grid;
    qwx::TrackedCell start; ///< the cell where the typing began
    bool isNew = false;
} typedRow;

void beginRow(const qwx::AbstractModelGrid& grid, int row) {
    typedRow = {&grid, {grid, {row, 0}}, true};
}

static void followTyping(const qwx::AbstractModelGrid& grid) {
    const bool isTyping = grid.openEditor();
    const qwx::GridCell selected{grid.selection().first().row(), grid.keyColumn()};
    const qwx::GridCell cell = isTyping ? grid.editedCell() : selected;
    const bool isSameRow = typedRow.grid == &grid && typedRow.start.cell().row == cell.row;
    const bool isNew = cell.row == grid.rowCount() - 1 || (isSameRow && typedRow.isNew);
    typedRow = {&grid, isTyping && isSameRow ? typedRow.start : qwx::TrackedCell(grid, cell), isNew};
}

/// Goes to the next row. From a new row, goes to the empty row at the end.
static void leaveRow(qwx::AbstractModelGrid& grid, int column, bool opensCell) {
    const quor::Guard guard(&grid);
    goToNextRow(grid, 1, column);
    if (!guard.isAlive() || grid.openEditor() || grid.selection().first().row() == typedRow.start.cell().row)
        return; // the text can't be read, or there is no next row
    if (std::exchange(typedRow, {}).isNew)
        grid.setSelection(quor::ModelSelection(grid.indexOf(grid.rowCount() - 1, column)));
    if (opensCell && guard.isAlive()) grid.editCurrentCell(true);
}

bool takeRowKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid) {
    const wxChar typed = event.GetUnicodeKey();
    const bool isText = typed > ' ' && typed != WXK_DELETE && !event.HasModifiers();
    if (isText && grid.selection().isEmpty() && grid.rowCount() > 0) {
        grid.setSelection(quor::ModelSelection(grid.indexOf(grid.rowCount() - 1, 0)));
        return false; // the grid still has to type the text there
    }
    followTyping(grid);
    const bool isEnter = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
    const bool isTab =
        event.GetKeyCode() == WXK_TAB && typedRow.isNew && grid.editedCell().column == grid.columnCount() - 1;
    if ((!isEnter && !isTab) || event.HasAnyModifiers() || !grid.openEditor()) return false;
    leaveRow(grid, isTab ? 0 : typedRow.start.cell().column, isTab);
    return true;
}
