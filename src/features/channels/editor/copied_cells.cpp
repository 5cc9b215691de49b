#include "features/channels/editor/copied_cells.h"

#include <algorithm>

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
        if (!written || !written->isDoubtful || quor::hasDecimalCommas()) continue;
        message += ".\n" + validator->remark(cell);
        break;
    }
    AppMessageBox(message, wxOK | wxICON_INFORMATION, &window);
}

/// They don't fit into the one that is edited.
static bool holdsSeveralCells(wxWindow& window) {
    const std::optional<quor::String> text = textToPaste(window);
    return text && text->find_first_of(L"\t\r\n") != quor::String::npos;
}

/// The new row in which the user is, until he leaves it. There is one keyboard.
static qwx::TrackedCell begunRow;

void beginRow(const qwx::AbstractModelGrid& grid, int row) {
    begunRow = {grid, {row, 0}};
}

static void followBegunRow(const qwx::AbstractModelGrid& grid) {
    const int row = grid.openEditor() ? grid.editedCell().row : grid.selection().first().row();
    if (row >= 0 && row == grid.rowCount() - 1)
        beginRow(grid, row);
    else if (row != begunRow.cell().row)
        begunRow = {};
}

/// From the last cell of a row. After a new one, which may have been sorted among the others, another new one
/// follows.
static void goToNextPoint(qwx::AbstractModelGrid& grid, bool opensCell) {
    const bool isNew = begunRow.cell().row == grid.editedCell().row;
    const quor::Guard guard(&grid);
    goToNextRow(grid, 1, 0);
    const bool hasLeft =
        guard.isAlive() && !grid.openEditor() && grid.selection().first().row() != begunRow.cell().row;
    if (hasLeft && isNew) {
        begunRow = {};
        grid.setSelection(quor::ModelSelection(grid.indexOf(grid.rowCount() - 1, 0)));
    }
    if (hasLeft && opensCell && guard.isAlive()) grid.editCurrentCell(true);
}

bool takeCellsKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid, int rowCount,
                  const std::function<void()>& copy, const std::function<void()>& paste) {
    const wxChar typed = event.GetUnicodeKey();
    const bool isText = typed > ' ' && typed != WXK_DELETE && !event.HasModifiers();
    if (isText && grid.selection().isEmpty() && grid.rowCount() > 0) {
        grid.setSelection(quor::ModelSelection(grid.indexOf(grid.rowCount() - 1, 0)));
        return false; // it has yet to be typed there
    }
    followBegunRow(grid);
    const bool isEnter = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
    const bool isTab = event.GetKeyCode() == WXK_TAB && begunRow.cell().isValid();
    if ((isEnter || isTab) && !event.HasAnyModifiers() && grid.openEditor() &&
        grid.editedCell().column == grid.columnCount() - 1) {
        goToNextPoint(grid, isTab);
        return true;
    }
    if (event.GetModifiers() != wxMOD_CONTROL) return false;
    if (grid.openEditor() && (event.GetKeyCode() != 'V' || !holdsSeveralCells(grid))) return false;
    switch (event.GetKeyCode()) {
        case 'A':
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
