#include "widgets/grid/cell_editing.h"

#include <cstdlib>
#include <utility>

#include <wx/settings.h>
#include <wx/textentry.h>
#include <wx/time.h>
#include <wx/weakref.h>
#include <wx/wupdlock.h>

#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/grid_in_use.h"
#include "widgets/grid/next_row.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

namespace {

/// The last double click in any grid. A press soon after it may open an editor.
struct LastDoubleClick {
    wxPoint position;
    long time = 0;

    bool isFollowedBy(const wxMouseEvent& press) const {
        const wxPoint distance = press.GetPosition() - position;
        const long patience = wxSystemSettings::GetMetric(wxSYS_DCLICK_MSEC);
        return std::abs(distance.x) <= wxSystemSettings::GetMetric(wxSYS_DCLICK_X) &&
               std::abs(distance.y) <= wxSystemSettings::GetMetric(wxSYS_DCLICK_Y) &&
               press.GetTimestamp() - time <= patience;
    }
} lastDoubleClick;

/// Passes a key to the focused editor, as the grid gets keys first.
void offerToEditor(const wxKeyEvent& key) {
    wxKeyEvent keyDown(wxEVT_KEY_DOWN, key);
    keyDown.StopPropagation(); // otherwise it would return to the grid
    if (wxWindow* const focused = wxWindow::FindFocus()) focused->HandleWindowEvent(keyDown);
}

/// Returns the next editable cell in the row, from `cell` on, or an invalid cell.
GridCell editableFrom(const AbstractGrid& grid, GridCell cell, int step) {
    const quor::Model* const model = grid.model();
    const auto isEditable = [&] {
        return !model || model->getFlags(grid.indexOf(cell.row, cell.column)) & quor::ModelFlag::Editable;
    };
    for (; cell.column >= 0 && cell.column < grid.columnCount(); cell.column += step)
        if (isEditable()) return cell;
    return {};
}

/// Goes to the next cell, or to the next control after the last cell. From a list with one column, always
/// goes to the next control, as users then fill in the fields beside the list.
void goOn(AbstractGrid& grid, bool isBackwards) {
    const bool isList = grid.columnCount() == 1;
    if (!isList && (isBackwards ? grid.previousCell() : grid.nextCell())) return;
    const quor::Guard guard(&grid);
    grid.endEdit(true);
    using Way = wxNavigationKeyEvent;
    if (guard.isAlive()) grid.Navigate(isBackwards ? Way::IsBackward : Way::IsForward);
}

/// Makes the second press of a double click select the whole text. Otherwise the press would put the caret
/// into the text that the user wants to replace.
void keepSelectedOnDoubleClick() {
    wxWindow* const field = wxWindow::FindFocus();
    auto* const text = dynamic_cast<wxTextEntry*>(field);
    if (!text || !text->IsEditable()) return;
    const wxLongLong opened = wxGetUTCTimeMillis();
    field->Bind(wxEVT_LEFT_DOWN, [text, opened](wxMouseEvent& press) {
        const bool isSecond = wxGetUTCTimeMillis() - opened <= wxSystemSettings::GetMetric(wxSYS_DCLICK_MSEC);
        press.Skip(!isSecond);
        if (isSecond) text->SelectAll();
    });
}

} // namespace

bool mayBeShortcut(const wxKeyEvent& event) {
    return event.GetModifiers() & (wxMOD_CONTROL | wxMOD_ALT | wxMOD_META);
}

quor::GuardedPtr<AbstractGrid>& gridInUse() {
    static quor::GuardedPtr<AbstractGrid> grid;
    return grid;
}

quor::GuardedPtr<AbstractGrid>& gridInSearch() {
    static quor::GuardedPtr<AbstractGrid> grid;
    return grid;
}

// Opening and closing.

wxWindow* CellEditing::open(GridCell cell, bool focus) {
    const quor::Guard guard(&grid);
    if (!window || edited.cell() != cell) {
        const TrackedCell wanted(grid, cell);
        end(true); // may sort the rows
        if (!guard.isAlive()) return nullptr;
        const wxWindowUpdateLocker locker(&grid.viewport());
        edited = wanted;
        cell = wanted.cell();
        startColumn = cell.column;
        window = grid.createEditor(cell.row, cell.column);
        if (!window) return nullptr;
        gridInUse() = &grid;
        window->Bind(wxEVT_CLOSE_WINDOW, [this, guard](wxCloseEvent& event) {
            event.Skip();
            if (guard.isAlive() && event.GetEventObject() == window) onClosed();
        });
        updatePosition();
        // Shows the editor at once, as keys could be lost until the toolkit shows it.
        window->GTKShowFromOnIdle();
    }
    if (!focus) return window;
    grid.ensureVisible(cell.row, cell.column);
    if (guard.isAlive() && window) window->SetFocus();
    return guard.isAlive() ? window : nullptr;
}

void CellEditing::end(bool commit) {
    wxWindow* const closing = std::exchange(window, nullptr);
    if (!closing) return;
    const quor::Guard guard(&grid);
    if (isInside(wxWindow::FindFocus(), closing))
        grid.SetFocus();
    else if (gtk::holdsFocus(*closing)) // another window has the keyboard at the moment
        gtk::holdFocus(grid.viewport());
    close(closing, commit);
    if (guard.isAlive()) repaintCell();
}

void CellEditing::close(wxWindow* closing, bool commit) {
    const quor::Guard guard(&grid);
    const wxWeakRef<wxWindow> editor(closing);
    const TrackedCell cell = edited;
    bool keepsWindow = false;
    if (commit) closing->Validate();
    if (guard.isAlive() && editor) grid.editorClosing.emit(closing, commit, keepsWindow);
    if (!guard.isAlive() || !editor || keepsWindow) return;
    closing->Hide();          // it may be destroyed later, and must not get the focus until then
    closing->Reparent(&grid); // the toolkit can't scroll a window with hidden children
    grid.destroyEditor(closing, cell);
}

/// Called when the editor has closed itself.
void CellEditing::onClosed() {
    window = nullptr;
    repaintCell();
    grid.SetFocus();
}

void CellEditing::repaintCell() {
    const GridCell cell = edited.cell();
    if (cell.isValid()) grid.invalidate(quor::ModelSelection(grid.indexOf(cell.row, cell.column)));
}

void CellEditing::updatePosition() {
    const GridCell cell = window ? edited.cell() : GridCell();
    if (!cell.isValid()) return;
    MeasureDc dc(grid.viewport().GetFont());
    const GridCellRenderInfo info(grid, dc, cell.row, cell.column,
                                  grid.cellClientRect(cell.row, cell.column));
    window->SetSize(grid.cellRenderer().editorRect(info));
}

// From cell to cell.

GridCell CellEditing::startOfMove() const {
    const quor::ModelSelection& selected = grid.selection();
    if (window || selected.isEmpty()) return edited.cell();
    return {selected.first().row(), selected.first().column()};
}

bool CellEditing::openNeighbour(int step) {
    const quor::Guard guard(&grid);
    const GridCell start = startOfMove();
    const int first = window ? startColumn : start.column;
    const TrackedCell beside(grid, {start.row, start.column + step});
    const TrackedCell beyond(grid, {start.row + step, step > 0 ? 0 : grid.columnCount() - 1});
    end(true); // may sort the rows, and change which cells are editable
    if (!guard.isAlive()) return true;
    GridCell next = editableFrom(grid, beside.cell(), step);
    const bool staysInRow = next.isValid();
    for (GridCell row = beyond.cell(); !next.isValid(); row.row += step) {
        if (row.row < 0 || row.row >= grid.rowCount()) return false;
        next = editableFrom(grid, row, step);
    }
    const TrackedCell wanted(grid, next);
    grid.setSelection(quor::ModelSelection(grid.indexOf(next.row, next.column)));
    if (guard.isAlive()) next = wanted.cell();
    if (guard.isAlive()) grid.editCell(next.row, next.column, true);
    if (guard.isAlive() && staysInRow) startColumn = first;
    return true;
}

// Mouse and keys.

void CellEditing::onPress(const GridCellHit& hit) {
    const GridCell cell = hit.cell();
    const bool isInUse = gridInUse() == &grid;
    gridInUse() = &grid;
    gridInSearch() = nullptr;
    wasPressedCellSelected = isInUse && grid.isOneSelected() && grid.isSelected(cell.row, cell.column);
    EditTriggers given = EditTrigger::MouseDown;
    if (wasPressedCellSelected) {
        given |= EditTrigger::SelectedMouseDown;
        if (lastDoubleClick.isFollowedBy(*hit.event)) given |= EditTrigger::AfterDoubleClick;
    }
    if (hit.event->LeftDown() && !hit.isBelowRows && triggers.has(given)) {
        if (grid.editCell(cell.row, cell.column, true)) keepSelectedOnDoubleClick();
    } else {
        end(true);
    }
}

void CellEditing::onClick(const GridCellHit& hit) {
    const EditTriggers given =
        wasPressedCellSelected ? EditTrigger::Click | EditTrigger::SelectedClick : EditTrigger::Click;
    const GridCell cell = hit.cell();
    if (grid.selection().count() < 2 && !hit.isBelowRows && triggers.has(given))
        grid.editCell(cell.row, cell.column, true);
}

void CellEditing::onDoubleClick(const GridCellHit& hit) {
    lastDoubleClick = {hit.event->GetPosition(), hit.event->GetTimestamp()};
    const GridCell cell = hit.cell();
    if (!hit.isBelowRows && triggers.has(EditTrigger::DoubleClick))
        grid.editCell(cell.row, cell.column, true);
}

void CellEditing::onKey(wxKeyEvent& event) {
    const bool isForEditor = window && !mayBeShortcut(event);
    if (isForEditor && event.GetKeyCode() == WXK_TAB) {
        const quor::Guard guard(&grid);
        offerToEditor(event); // a list of suggestions may be open, and use the key
        const bool isRefused = guard.isAlive() && !takeTypedText();
        if (isRefused || !guard.isAlive()) return;
        // Tab goes on from the same cell, even if the edit has ended already.
        if (!window && edited.cell().isValid()) open(edited.cell(), false);
        if (guard.isAlive()) goOn(grid, event.ShiftDown());
    } else if (isForEditor && event.GetKeyCode() == WXK_ESCAPE) {
        cancel(event);
    } else {
        event.Skip();
    }
}

/// Cancels the edit. The editor must get the key first, or it would commit the typed text when it loses the
/// focus.
void CellEditing::cancel(const wxKeyEvent& escape) {
    const quor::Guard guard(&grid);
    offerToEditor(escape);
    if (guard.isAlive()) end(false);
}

} // namespace qwx
