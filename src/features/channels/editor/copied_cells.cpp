/*
 * Gives grids their keys for copying, pasting and moving on after typing. takeCellsKey() receives
 * the key events: it first brings typedRow up to date through followTyping(), then lets leaveRow()
 * handle Enter or Tab, and last looks at the Ctrl keys. typedRow is one state for all grids, so it
 * also records which grid it belongs to. The other functions turn a selection into text and
 * clipboard text into something to paste.
 */
#include "features/channels/editor/copied_cells.h"

#include <algorithm>
#include <utility>

#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "framework/base/written_number.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/number_validators.h"
#include "widgets/windows/run_guarded.h"

quor::String copiedCells(const quor::ModelSelection& selection, int rowCount, int columnCount,
                         const std::function<quor::String(int row, int column)>& text) {
    quor::StringList lines;
    for (const int row : selection.rows()) {
        if (row < 0 || row >= rowCount) continue;
        quor::StringList cells;
        for (int column = 0; column < columnCount; ++column)
            if (selection.contains({row, column})) cells.push_back(text(row, column));
        lines.push_back(quor::join(cells, "\t"));
    }
    return quor::join(lines, "\n");
}

quor::ModelIndex firstCellOf(const quor::ModelSelection& selection) {
    if (selection.isEmpty()) return {};
    int row = selection.first().row(), column = selection.first().column();
    for (const quor::ModelIndex& index : selection) {
        // Row and column are minimised separately, so the result needn't be selected itself: cells
        // (1, 3) and (2, 0) give (1, 0).
        row = std::min(row, index.row());
        column = std::min(column, index.column());
    }
    return {std::max(row, 0), std::max(column, 0)};
}

std::optional<quor::String> textToPaste(wxWindow& window) {
    std::optional<quor::String> text;
    runGuarded(&window, [&text] { text = qwx::clipboardText(); });
    return text ? std::optional(quor::String::fromTrimmed(*text)) : std::nullopt;
}

void tellIncompatible(wxWindow& window, const quor::String& pasted) {
    quor::String message = quor::translate("The clipboard does not appear to have compatible data");
    const quor::RCPtr<qwx::DoubleValidator> validator(new qwx::DoubleValidator);
    for (const quor::String& cell : quor::split(pasted, "\t;\r\n")) {
        const auto written = quor::WrittenNumber::read(cell);
        // Only a number that can be read in more than one way earns a remark, and the first such
        // cell is enough.
        if (!written || !written->isDoubtful || quor::hasDecimalCommas()) continue;
        message += ".\n" + validator->remark(cell);
        break;
    }
    AppMessageBox(message, wxOK | wxICON_INFORMATION, &window);
}

/// They don't fit into the one that is edited.
static bool holdsSeveralCells(wxWindow& window) {
    // The text is trimmed, so a single cell that was copied with a line break behind it doesn't
    // count as several.
    const std::optional<quor::String> text = textToPaste(window);
    return text && text->find_first_of(L"\t\r\n") != quor::String::npos;
}

/// The row that is typed into. There is one keyboard.
static struct TypedRow {
    quor::GuardedPtr<const qwx::AbstractModelGrid> grid;
    qwx::TrackedCell start; ///< the cell where that began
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
    // The last row is the new one. Once it has been filled and another follows it, the mark is
    // carried over as long as the user stays in the same row.
    const bool isNew = cell.row == grid.rowCount() - 1 || (isSameRow && typedRow.isNew);
    // The start is kept while typing goes on in the row. Whoever begins in column 1 and moves on
    // to column 2 still returns to column 1 with Enter.
    typedRow = {&grid, isTyping && isSameRow ? typedRow.start : qwx::TrackedCell(grid, cell), isNew};
}

/// Behind a new row, which may have been sorted among the others, another new one follows.
static void leaveRow(qwx::AbstractModelGrid& grid, int column, bool opensCell) {
    // Moving on closes the editor, which can run code that destroys the grid.
    const quor::Guard guard(&grid);
    goToNextRow(grid, 1, column);
    if (!guard.isAlive() || grid.openEditor() || grid.selection().first().row() == typedRow.start.cell().row)
        return; // the text can't be read, or there is no next row
    // Clears the state so that the next key starts afresh. For a new row, the selection made by
    // goToNextRow() is replaced by the last row.
    if (std::exchange(typedRow, {}).isNew)
        grid.setSelection(quor::ModelSelection(grid.indexOf(grid.rowCount() - 1, column)));
    if (opensCell && guard.isAlive()) grid.editCurrentCell(true);
}

bool takeCellsKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid, int rowCount,
                  const std::function<void()>& copy, const std::function<void()>& paste) {
    const wxChar typed = event.GetUnicodeKey();
    // Delete has a character code above the space, so it has to be excluded by name.
    const bool isText = typed > ' ' && typed != WXK_DELETE && !event.HasModifiers();
    if (isText && grid.selection().isEmpty() && grid.rowCount() > 0) {
        grid.setSelection(quor::ModelSelection(grid.indexOf(grid.rowCount() - 1, 0)));
        return false; // it has yet to be typed there
    }
    // Must come before isTab is worked out, which reads typedRow.isNew.
    followTyping(grid);
    const bool isEnter = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
    const bool isTab =
        event.GetKeyCode() == WXK_TAB && typedRow.isNew && grid.editedCell().column == grid.columnCount() - 1;
    if ((isEnter || isTab) && !event.HasAnyModifiers() && grid.openEditor()) {
        // Tab starts the next row in its first column and opens that cell. Enter goes to the
        // column where typing began and just selects.
        leaveRow(grid, isTab ? 0 : typedRow.start.cell().column, isTab);
        return true;
    }
    if (event.GetModifiers() != wxMOD_CONTROL) return false;
    // An open editor keeps Ctrl+A and Ctrl+C for its own text. The clipboard is only read here for
    // Ctrl+V during editing.
    if (grid.openEditor() && (event.GetKeyCode() != 'V' || !holdsSeveralCells(grid))) return false;
    switch (event.GetKeyCode()) {
        case 'A':
            // rowCount comes from the caller and can be less than the grid's own count, which
            // keeps the empty row at the end out of the selection.
            if (rowCount > 0)
                grid.setSelection({{0, 0}, {rowCount - 1, grid.model()->columnCount() - 1}, grid.model()});
            return true;
        case 'C':
            copy();
            return true;
        case 'V':
            paste();
            return true;
        default:
            return false;
    }
}
