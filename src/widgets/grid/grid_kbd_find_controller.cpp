#include "widgets/grid/grid_kbd_find_controller.h"

#include <algorithm>

#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/row_search.h"
#include "widgets/windows/panel.h"

namespace qwx {

namespace {

/// In milliseconds since the last row was found. What is typed later begins a new text.
constexpr long pause = 1500;

} // namespace

void GridKbdFindController::attach(AbstractGrid* newGrid) {
    if (grid) {
        grid->viewport().Unbind(wxEVT_KEY_DOWN, &GridKbdFindController::onKeyDown, this);
        grid->viewport().Unbind(wxEVT_CHAR, &GridKbdFindController::onChar, this);
    }
    grid = newGrid;
    if (!newGrid) return;
    newGrid->viewport().Bind(wxEVT_KEY_DOWN, &GridKbdFindController::onKeyDown, this);
    newGrid->viewport().Bind(wxEVT_CHAR, &GridKbdFindController::onChar, this);
}

bool GridKbdFindController::isPauseOver(const wxKeyEvent& event) {
    lastFind = std::min(lastFind, event.GetTimestamp()); // the clock may begin anew
    return event.GetTimestamp() - lastFind > pause;
}

/// The grid acts on a space before the character arrives. Inside a text it is a part of that.
void GridKbdFindController::onKeyDown(wxKeyEvent& event) {
    if (event.GetKeyCode() != WXK_SPACE || event.HasModifiers() || typed.empty() || isPauseOver(event)) {
        return event.Skip();
    }
    search(' ', event);
}

void GridKbdFindController::onChar(wxKeyEvent& event) {
    const wxChar character = event.GetUnicodeKey();
    if (character <= ' ' || character == WXK_DELETE || event.HasModifiers()) return event.Skip();
    search(character, event);
}

void GridKbdFindController::search(wxChar character, const wxKeyEvent& event) {
    if (isPauseOver(event)) typed.clear();
    typed += wxString(character);
    if (find(typed)) lastFind = event.GetTimestamp();
}

bool GridKbdFindController::find(const quor::String& text) {
    if (!grid) return false;
    const bool isRepeated = text.length() == 2 && text[0] == text[1];
    if (isRepeated && find(text.Left(1))) return true;
    const int selectedRow = grid ? grid->selection().first().row() : -1;
    // A longer text may still mean the row that its beginning has found.
    const int firstRow = text.length() > 1 && !isRepeated ? std::max(selectedRow, 0) : selectedRow + 1;
    if (grid && selectRowStartingWith(*grid, text, column, firstRow)) return true;
    return grid && selectedRow >= 0 && selectRowStartingWith(*grid, text, column);
}

} // namespace qwx
