/*
 * Ends the edit in a table's cell, and chooses the cell that is selected afterwards. The typed
 * text is taken first, and the edit ends only if takeTypedText returns true; otherwise the editor
 * stays open. Both steps can run code that destroys the table, so a guard is checked before the
 * table is used again.
 */
#include "widgets/grid/next_row.h"

#include <algorithm>

#include <wx/combo.h>
#include <wx/textentry.h>

#include "framework/base/characters.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/windows/typed_text.h"

namespace qwx {

AbstractGrid* tableAround(const wxWindow& control) {
    wxWindow* parent = control.GetParent();
    while (parent && !parent->IsTopLevel() && !dynamic_cast<AbstractGrid*>(parent))
        parent = parent->GetParent();
    return dynamic_cast<AbstractGrid*>(parent);
}

void endEditSoon(wxWindow& editor) {
    // Checks the editor again, as Tab may have opened the next cell by then.
    editor.CallAfter([&editor] {
        AbstractGrid* const table = tableAround(editor);
        if (!table || table->openEditor() != &editor) return;
        const quor::Guard guard(table);
        if (takeTypedText() && guard.isAlive()) table->endEdit(true);
    });
}

void endEditWhenConfirmed(wxWindow& editor) {
    editor.Bind(wxEVT_COMBOBOX, [&editor](wxCommandEvent& event) {
        event.Skip();
        endEditSoon(editor);
    });
    editor.Bind(wxEVT_CHAR_HOOK, [&editor](wxKeyEvent& event) {
        const bool isEnter = event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
        const auto* const box = dynamic_cast<const wxComboCtrl*>(&editor);
        const bool chooses = box && box->IsPopupShown();
        // While the list is open, Enter is passed on to it, and the choice then ends the edit
        // through wxEVT_COMBOBOX. Editors that are no wxComboCtrl also get Enter passed on, but
        // end the edit at once.
        event.Skip(!isEnter || !box || chooses); // nothing else may get Enter from a closed box
        if (isEnter && !chooses) endEditSoon(editor);
    });
}

void tellChoice(wxWindow& control) {
    wxCommandEvent event(wxEVT_COMBOBOX, control.GetId());
    event.SetEventObject(&control);
    control.HandleWindowEvent(event);
}

bool keepUnreadText(wxTextEntry& field) {
    const quor::String text = field.GetValue();
    if (quor::String::fromTrimmed(text).empty()) return false;
    // A space keeps the next number apart. Otherwise it could complete this one: "1,125" and "5" to "1,1255",
    // or "-" and "5" to "-5". A name can be typed on without one.
    const char32_t last = text.view().back();
    // ChangeValue sends no text event, so the added space isn't reported as typing.
    if (!quor::isAlpha(last) && !quor::isSpace(last)) field.ChangeValue(text + " ");
    field.SetInsertionPointEnd();
    return true;
}

bool takeTypedText() {
    if (!finishTyping()) return false;
    // If typing still goes on after finishTyping has succeeded, the focused field holds a text
    // that it hasn't taken. An empty one doesn't count as refused.
    auto* const unread = isTyping() ? dynamic_cast<wxTextEntry*>(wxWindow::FindFocus()) : nullptr;
    return !unread || !keepUnreadText(*unread);
}

void goToNextRow(AbstractGrid& table, int step, int column) {
    const quor::Guard guard(&table);
    const GridCell edited = table.editedCell();
    const int row = edited.row + step, count = table.rowCount();
    const bool isThere = row >= 0 && row < count;
    // Set up before the edit ends and read after it, as the rows may have moved by then.
    const TrackedCell wanted(table, isThere ? GridCell{row, column} : edited);
    if (!takeTypedText() || !guard.isAlive()) return;
    table.endEdit(true);
    if (!guard.isAlive() || !edited.isValid()) return;
    // With 5 rows and an edit in row 4, a step of 1 gives row 5, which isn't there yet. If ending
    // the edit raises the count to 6, row 5 is selected; if not, the edited cell is.
    const bool isNew = row == count && table.rowCount() > count;
    const GridCell next = isNew ? GridCell{table.rowCount() - 1, column} : wanted.cell();
    if (!next.isValid()) return;
    table.setSelection(quor::ModelSelection(table.indexOf(next.row, next.column)));
    if (guard.isAlive()) table.ensureVisible(next.row, next.column);
}

void selectAfterRemoval(AbstractGrid& table, GridCell place) {
    // With 3 rows left and a place in row 5, this gives row 2. An empty table gives -1, and
    // nothing is selected.
    const int row = std::min(place.row, table.rowCount() - 1);
    if (table.selection().isEmpty() && row >= 0)
        table.setSelection(quor::ModelSelection(table.indexOf(row, place.column)));
}

} // namespace qwx
