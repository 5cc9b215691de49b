#include "widgets/grid/grid_keyboard.h"

#include <algorithm>
#include <utility>

#include <wx/combo.h>
#include <wx/event.h>
#include <wx/textentry.h>

#include "framework/models/model.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/grid_in_use.h"
#include "widgets/grid/row_search.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/text_command.h"

namespace qwx {

namespace {

/// After a pause of this many milliseconds, a character begins a new search.
constexpr long pause = 1500;

bool hasCheckBox(const AbstractGrid& grid, int row) {
    return grid.cellState(row, grid.keyColumn()).has(CellState::CheckBox);
}

/// True for a read-only combo box, which selects its items by their first letters.
bool isChoice(const wxWindow* field) {
    return dynamic_cast<const wxComboCtrl*>(field) && field->HasFlag(wxCB_READONLY);
}

/// Passes the letter to the editor if the editor is a read-only combo box.
void typeIntoChoice(const wxKeyEvent& letter) {
    wxWindow* const field = wxWindow::FindFocus();
    wxKeyEvent typed(letter);
    if (isChoice(field)) field->HandleWindowEvent(typed);
}

} // namespace

void GridKeyboard::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    const bool isInSearch = std::exchange(gridInSearch(), nullptr) == &grid;
    if (!event.AltDown()) {
        if (key == WXK_HOME || key == WXK_NUMPAD_HOME) return moveToEnd(event, 0);
        if (key == WXK_END || key == WXK_NUMPAD_END) return moveToEnd(event, grid.rowCount() - 1);
    }
    if (key == 'A' && event.GetModifiers() == wxMOD_CONTROL &&
        !canRunInText(TextCommand::SelectAll).has_value())
        return selectAll();
    if (mayBeShortcut(event)) {
        // Ctrl+Backspace doesn't end the search.
        if (isInSearch && (key == WXK_CONTROL || key == WXK_BACK)) gridInSearch() = &grid;
        return event.Skip();
    }
    const quor::Guard guard(&grid);
    switch (key) {
        case WXK_BACK:
            if (isInSearch) {
                gridInSearch() = &grid;
                if (!typed.empty()) typed.RemoveLast();
                lastFind = event.GetTimestamp();
                return;
            }
            [[fallthrough]];
        case WXK_DELETE:
        case WXK_NUMPAD_DELETE:
            if (!deletes) return event.Skip();
            if (!grid.selection().isEmpty() && !grid.isSelectionVisible()) return grid.revealSelection();
            runGuarded(&grid, [&] { event.Skip(!grid.onDeleteKey()); });
            return;
        case WXK_TAB:
            if (!grid.tabMovesBetweenCells()) return event.Skip(); // goes to the next control
            return event.Skip(!(event.ShiftDown() ? grid.previousCell() : grid.nextCell()));
        case WXK_F2:
            if (grid.selected.isEmpty()) grid.moveSelection(0, 1);
            if (!guard.isAlive()) return;
            [[fallthrough]];
        case WXK_RETURN:
        case WXK_NUMPAD_ENTER:
            if (grid.editing.triggers.has(EditTrigger::Key)) grid.editCurrentCell(true);
            // Enter also presses the dialog's default button, except in a table for typing.
            return event.Skip(guard.isAlive() && !grid.openEditor() && !grid.editsOnTyping());
        case WXK_ESCAPE:
            event.Skip();
            return grid.endEdit(false);
        case WXK_LEFT:
        case WXK_NUMPAD_LEFT:
            return void(grid.moveSelection(-1, 0));
        case WXK_RIGHT:
        case WXK_NUMPAD_RIGHT:
            return void(grid.moveSelection(1, 0));
        case WXK_UP:
        case WXK_NUMPAD_UP:
            return void(grid.moveSelection(0, -1));
        case WXK_DOWN:
        case WXK_NUMPAD_DOWN:
            return void(grid.moveSelection(0, 1));
        case WXK_PAGEUP:
        case WXK_NUMPAD_PAGEUP:
            return void(grid.ScrollPages(-1));
        case WXK_PAGEDOWN:
        case WXK_NUMPAD_PAGEDOWN:
            return void(grid.ScrollPages(1));
        case WXK_SPACE:
            // The space ticks the box, and ends the search.
            if (hasCheckBox(grid, grid.selection().first().row())) typed.clear();
            [[fallthrough]];
        default:
            if (isInSearch) gridInSearch() = &grid; // the key's character may continue the search
            event.Skip();
    }
}

/// Selects all rows, if several can be selected. Never leaves that to the main window's command: it doesn't
/// work in dialogs, and would select what the page shows beside the grid.
void GridKeyboard::selectAll() {
    if (grid.openEditor() || grid.selectionPolicy() != SelectionPolicy::Extended || grid.rowCount() == 0)
        return;
    const int column = grid.keyColumn();
    grid.setSelection({grid.indexOf(0, column), grid.indexOf(grid.rowCount() - 1, column), grid.model()});
}

void GridKeyboard::moveToEnd(const wxKeyEvent& event, int row) {
    if (grid.rowCount() == 0) return;
    const int column = grid.keyColumn();
    const quor::ModelIndex end = grid.indexOf(row, column);
    const bool mayExtend = grid.selectionPolicy() >= SelectionPolicy::Toggle;
    const bool extends = mayExtend && event.GetModifiers() == wxMOD_SHIFT && grid.selected.hasRange();
    const quor::Guard guard(&grid);
    grid.setSelection(extends ? quor::ModelSelection(grid.selected.anchor(), end, grid.model())
                              : quor::ModelSelection(end));
    if (guard.isAlive()) grid.revealSelection();
}

void GridKeyboard::onChar(wxKeyEvent& event) {
    const wxChar character = event.GetUnicodeKey();
    if (mayBeShortcut(event) || character < ' ' || character == WXK_DELETE) return event.Skip();
    if (grid.editsOnTyping()) {
        const quor::Guard guard(&grid);
        edit(character);
        if (!guard.isAlive()) return;
        if (grid.openEditor()) return typeIntoChoice(event);
        // Backspace must not delete the row now, as it is meant for the typed text. A space isn't text, as it
        // may have ticked a box.
        if (character != ' ') {
            typed.clear();
            gridInSearch() = &grid;
        }
        return;
    }
    const bool isList = finds && grid.selectionPolicy() != SelectionPolicy::None;
    event.Skip(!isList || (character == ' ' && !isTypedSpace(event)) || !search(character, event));
}

void GridKeyboard::edit(wxChar character) {
    const quor::Guard guard(&grid);
    grid.editCurrentCell(true);
    if (!guard.isAlive() || !grid.openEditor()) return;
    wxWindow* const field = wxWindow::FindFocus();
    auto* const entry = dynamic_cast<wxTextEntry*>(field);
    if (entry && !isChoice(field)) entry->WriteText(wxString(character));
}

bool GridKeyboard::isPauseOver(const wxKeyEvent& event) {
    lastFind = std::min(lastFind, event.GetTimestamp()); // the clock may have been reset
    return event.GetTimestamp() - lastFind > pause;
}

/// A space belongs to the typed text if some row begins with both. But after "Gearbox", it ticks the box of
/// the row "Gearbox (0x101)".
bool GridKeyboard::isTypedSpace(const wxKeyEvent& event) {
    const bool isInText =
        event.GetKeyCode() == WXK_SPACE && !event.HasModifiers() && !typed.empty() && !isPauseOver(event);
    const int row = isInText ? findRowStartingWith(grid, typed + " ", 0) : -1;
    const bool isWholeName = row >= 0 && row == findRowStartingWith(grid, typed + " (", 0);
    return row >= 0 && !(isWholeName && hasCheckBox(grid, row));
}

bool GridKeyboard::search(wxChar character, const wxKeyEvent& event) {
    if (isPauseOver(event)) typed.clear();
    gridInSearch() = &grid;
    typed += wxString(character);
    const quor::Guard guard(&grid);
    const bool isFound = find(typed);
    if (isFound && guard.isAlive()) lastFind = event.GetTimestamp();
    return isFound;
}

bool GridKeyboard::find(const quor::String& text) {
    const bool isRepeated = text.length() == 2 && text[0] == text[1];
    if (isRepeated && find(text.Left(1))) return true;
    const int selectedRow = grid.selection().first().row();
    // A longer text may still fit the selected row.
    const int firstRow = text.length() > 1 && !isRepeated ? std::max(selectedRow, 0) : selectedRow + 1;
    return selectRowStartingWith(grid, text, 0, firstRow) ||
           (selectedRow >= 0 && selectRowStartingWith(grid, text, 0));
}

} // namespace qwx
