/*
 * Adapts a combo box to table cells: a pending choice is committed when the focus leaves or the
 * cell is validated, and dropped on Escape. Committing may destroy the control, so a guard is
 * checked afterwards.
 */
#include "widgets/inputs/cell_combo_box.h"

#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/next_row.h"

namespace qwx {

CellComboBox::CellComboBox(wxWindow* parent, long style) : ComboBox(parent, style) {
    Bind(wxEVT_KILL_FOCUS, [this](wxFocusEvent& event) {
        const quor::Guard self(this);
        if (isUnfinished()) finish();
        event.Skip(self.isAlive());
    });
    Bind(wxEVT_CHAR, [this](wxKeyEvent& event) {
        event.Skip();
        // Only printable characters count. Until one is typed, Up and Down stay with the combo
        // box.
        isTyped |= event.GetUnicodeKey() > L' ' && !event.HasModifiers();
    });
    Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        const int key = event.GetKeyCode();
        const bool leaves = isTyped && (key == WXK_UP || key == WXK_DOWN) && !event.HasModifiers();
        AbstractGrid* const table = leaves && !IsPopupShown() ? tableAround(*this) : nullptr;
        if (table) return goToNextRow(*table, key == WXK_UP ? -1 : 1, table->editedCell().column);
        event.Skip();
        if (key == WXK_ESCAPE) takeBack();
    });
}

bool CellComboBox::Validate() {
    const quor::Guard self(this);
    if (isUnfinished()) finish();
    // If committing has destroyed the box, there is nothing left to validate, and the result is
    // true.
    return !self.isAlive() || ComboBox::Validate();
}

} // namespace qwx
