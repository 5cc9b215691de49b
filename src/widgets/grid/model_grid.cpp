/*
 * Shows a model in a grid, and turns mouse and keyboard input into selections, edits, check marks
 * and signals. The selection is kept twice: as indexes of the shown model, and as indexes of the
 * root model below sorting and filtering, which can include hidden rows. Input mostly goes through
 * setSelection, which maps to the root, and then through useSelection, which stores both and emits
 * the signals. Changes of the model go through followModel, which reads the counts, then follows
 * the open editor, then the selection. Signals and committed edits may destroy the grid or remove
 * its model, so methods check a guard and the model before they go on.
 */
#include "widgets/grid/model_grid.h"

#include <algorithm>
#include <utility>
#include <vector>

#include <wx/dc.h>
#include <wx/dialog.h>
#include <wx/settings.h>

#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/cut_cells.h"
#include "widgets/grid/next_row.h"
#include "widgets/windows/app.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/typed_text.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

using quor::ModelIndex;
using quor::ModelSelection;
using quor::ValueRole;
using quor::ModelFlag::CheckBox;
using quor::ModelFlag::Editable;
using quor::ModelFlag::FixedCheck;
using quor::ModelFlag::Greyed;

namespace {

// A column or row of -1 stands for a whole row or column. Cell (3, 2) becomes (3, -1) in the mode
// Rows and (-1, 2) in the mode Columns; in other modes it stays the same.
ModelIndex widened(ModelIndex index, SelectionMode mode) {
    if (mode == SelectionMode::Columns) return {-1, index.column()};
    if (mode == SelectionMode::Rows) index.setColumn(-1);
    return index;
}

/// Returns the selection, extended to whole rows or columns if the mode requires that.
ModelSelection widened(const ModelSelection& selection, SelectionMode mode) {
    // In this mode a single cell stays a cell, but as soon as two are selected, their whole rows
    // are.
    if (mode == SelectionMode::CellOrRows) {
        mode = selection.count() > 1 ? SelectionMode::Rows : SelectionMode::Cells;
    }
    const auto isWide = [mode](const ModelIndex& index) { return widened(index, mode) == index; };
    if (std::ranges::all_of(selection, isWide)) return selection;
    ModelSelection wide;
    for (const ModelIndex& index : selection) wide.add(widened(index, mode));
    // The ends of the range have to be widened too, or they would not be found among the widened
    // indexes.
    wide.setRange(widened(selection.anchor(), mode), widened(selection.current(), mode));
    return wide;
}

// The range is taken from the removed cells, so the anchor and the current index may lie outside
// the result. revealedIndex allows for that.
ModelSelection without(const ModelSelection& selection, const ModelSelection& removed) {
    ModelSelection rest;
    for (const ModelIndex& index : selection) {
        if (!removed.contains(index)) rest.add(index);
    }
    rest.setRange(removed.anchor(), removed.current());
    return rest;
}

bool isEnter(const wxKeyEvent& event) {
    return event.GetKeyCode() == WXK_RETURN || event.GetKeyCode() == WXK_NUMPAD_ENTER;
}

/// Returns by how many columns and rows a key moves the selection.
wxPoint stepOf(int key) {
    switch (key) {
        case WXK_LEFT:
        case WXK_NUMPAD_LEFT:
            return {-1, 0};
        case WXK_RIGHT:
        case WXK_NUMPAD_RIGHT:
            return {1, 0};
        case WXK_UP:
        case WXK_NUMPAD_UP:
            return {0, -1};
        case WXK_DOWN:
        case WXK_NUMPAD_DOWN:
            return {0, 1};
        default:
            return {};
    }
}

} // namespace

// The model.

void AbstractModelGrid::setModel(quor::Model* model) {
    // Null isn't skipped, even if nothing is shown, so the selection, headers and layout are reset
    // in that case as well.
    if (model && shown == model) return;
    const quor::Guard guard(this);
    // The old model must still be set here, as an open edit is committed to it.
    clearSelection();
    if (!guard.isAlive()) return;
    if (shown) {
        shown->changed.disconnect(this);
        shown->rowsInserted.disconnect(this);
        shown->rowsRemoved.disconnect(this);
        shown->layoutChanged.disconnect(this);
        shown->sourceChanged.disconnect(this);
    }
    shown = model;
    if (model) connectModel();
    for (GridHeader* const header : {columnHeader(), rowHeader()}) {
        // The headers get the model before the layout is updated, so that their columns exist when
        // sizes are given to them.
        if (header) header->setModel(model);
    }
    updateLayout();
    modelChanged.emit(model);
}

void AbstractModelGrid::connectModel() {
    shown->changed.connect(this, &AbstractModelGrid::onModelChanged);
    shown->rowsInserted.connect(this, &AbstractModelGrid::onRowsChanged);
    shown->rowsRemoved.connect(this, &AbstractModelGrid::onRowsChanged);
    shown->layoutChanged.connect(this, &AbstractModelGrid::onRowsChanged);
    // Drops the two models that the signal passes, as the layout and selection are read anew
    // anyway.
    shown->sourceChanged.connect(this, [this](quor::Model*, quor::Model*) { onRowsChanged(); });
}

// Without a model both counts are 0. The column header is given its model again if the number of
// columns has changed, so that it can read the titles anew.
void AbstractModelGrid::readCounts() {
    const int columnCount = shown ? shown->columnCount() : 0;
    const bool hasOtherColumns = columnAxis().count() != columnCount;
    columnAxis().setCount(columnCount);
    rowAxis().setCount(shown ? shown->rowCount() : 0);
    if (hasOtherColumns && columnHeader()) columnHeader()->setModel(model());
}

void AbstractModelGrid::updateLayout() {
    // The base class lays out the cells by the counts of the axes, so these must be read first.
    readCounts();
    AbstractGrid::updateLayout();
}

void AbstractModelGrid::onModelChanged(const ModelSelection& cells) {
    // Then even a change of a few cells leads to a full followModel after the current event.
    if (behaviour.defersModelUpdates) return updateLater();
    // An empty selection means that anything may have changed, including the rows.
    if (cells.isEmpty()) return onRowsChanged();
    followEditedValueLater();
    invalidate(cells);
}

/// Called when rows may have been added, removed or moved.
void AbstractModelGrid::onRowsChanged() {
    if (behaviour.defersModelUpdates) {
        updateLater();
    } else {
        followModel();
    }
}

// Brings the grid in line with a changed model. What the user could see is noted before
// updateLayout, as the old positions are lost after it.
void AbstractModelGrid::followModel() {
    const quor::Guard guard(this);
    followEditedValueLater();
    // These indexes belong to the rows before the change, and would select wrong ones if the drag
    // went on.
    selectionBeforeDrag.reset();
    const bool wasCurrentVisible =
        selected.contains(selected.current()) && isRowVisible(selected.current().row());
    // The selected rows were hidden by a filter. If they come back now, they are scrolled into
    // view as if they had been visible.
    const bool wasFilteredOut = selected.isEmpty() && !rootSelection.isEmpty();
    const bool wasVisible = wasCurrentVisible || wasFilteredOut || isSelectionVisible();
    updateLayout();
    // This comes before the selection, as useSelection commits the edit of a cell that isn't
    // selected, while the text for a removed cell has to be dropped.
    if (guard.isAlive()) followEditedCell();
    if (guard.isAlive()) followSelection();
    if (!guard.isAlive() || !behaviour.keepsSelectionByModel) return;
    // Keeps the selection in view if the user saw it.
    const bool hasSameCurrent = wasCurrentVisible && selected.contains(selected.current());
    // If the current row was visible and sorting moves it from row 5 to row 40, the grid scrolls
    // to row 40. If the user had scrolled away from the selection, the view stays where it is.
    if (hasSameCurrent || (wasVisible && !isSelectionVisible())) ensureVisible(revealedIndex().row(), -1);
}

void AbstractModelGrid::updateLater() {
    // Many changes within one event lead to a single update.
    if (std::exchange(isUpdatePosted, true)) return;
    App::postToMainThread(this, [this] {
        // Cleared before the update, so that a change during followModel posts another one.
        isUpdatePosted = false;
        followModel();
    });
}

// Content of the cells.

quor::String AbstractModelGrid::cellText(int row, int column) const {
    return shown ? shown->getText(indexOf(row, column)) : quor::String();
}

quor::String AbstractModelGrid::cellToolTip(int row, int column) const {
    if (!shown) return {};
    const quor::String told = shown->getText(indexOf(row, column), ValueRole::SecondText);
    const quor::String text = cellText(row, column);
    // The text fits into its cell, so the tip is needed only if it says something else.
    if (missingCellWidth(*this, row, column) <= 0) return told == text ? quor::String() : told;
    // A cut text goes above the tip of the model, unless the tip already contains it.
    if (told.Contains(text)) return told;
    return told.empty() ? text : text + "\n" + told;
}

int AbstractModelGrid::columnSpan(int row, int column) const {
    // Negative numbers don't denote a cell of the model, so the base class answers.
    if (row < 0 || column < 0) return AbstractGrid::columnSpan(row, column);
    return shown ? shown->columnSpan(indexOf(row, column)) : 0;
}

int AbstractModelGrid::rowSpan(int row, int column) const {
    if (row < 0 || column < 0) return AbstractGrid::rowSpan(row, column);
    return shown ? shown->rowSpan(indexOf(row, column)) : 0;
}

CellStates AbstractModelGrid::cellState(int row, int column) const {
    CellStates state = AbstractGrid::cellState(row, column);
    if (isSelected(row, column)) state |= CellState::Selected;
    if (!shown) return state;
    const ModelIndex index = indexOf(row, column);
    const int flags = shown->getFlags(index);
    if (flags & Greyed) state |= CellState::Disabled;
    if (!(flags & CheckBox)) return state;
    // The value 1 means checked and 2 undetermined; any other value leaves an empty box.
    const int check = shown->getValue(index, ValueRole::CheckState).toInt();
    return (state | CellState::CheckBox)
        .withIf(check == 1, CellState::Checked)
        .withIf(check == 2, CellState::Undetermined);
}

GridCellColours AbstractModelGrid::cellColours(const GridCellRenderInfo& info) const {
    GridCellColours colours = AbstractGrid::cellColours(info);
    // A selected cell keeps the colours of the selection, or it could not be told from the others.
    if (!shown || info.state.has(CellState::Selected)) return colours;
    const bool isPale = look.isGrey();
    const auto useOwn = [&](wxColour& colour, ValueRole role, const wxColour& inactive) {
        const auto own = shown->getColour(info.index(), role);
        // In a grey grid, colours of the model are mixed half and half with the usual colour, so
        // they look faded like the rest.
        if (own) colour = isPale ? mixColours(toWxColour(*own), inactive, 0.5) : toWxColour(*own);
    };
    useOwn(colours.background, ValueRole::BackgroundColour, look.backgroundColour());
    useOwn(colours.text, ValueRole::TextColour, look.textColour());
    return colours;
}

ModelIndex AbstractModelGrid::indexOf(int row, int column) const {
    return shown ? shown->index(row, column) : ModelIndex();
}

// Selection.

void AbstractModelGrid::setSelection(const ModelSelection& selection) {
    // Takes indexes of the shown model. They are widened before unselectable ones are removed, so
    // the check applies to whole rows or columns where the mode requires them.
    if (!shown) return;
    ModelSelection next = widened(selection, selectionMode());
    next.removeUnselectable(*shown);
    // The same cells may have been selected from the other end. Only the range is updated then,
    // and no signal is emitted.
    if (next == selected) return selected.setRange(next.anchor(), next.current());
    ModelSelection inRoot = shown->mapSelectionToRoot(next);
    // The ends are mapped one by one, as the anchor or current index need not be among the
    // selected ones.
    inRoot.setRange(shown->mapToRoot(next.anchor()), shown->mapToRoot(next.current()));
    useSelection(std::move(next), std::move(inRoot));
}

void AbstractModelGrid::setModelSelection(const ModelSelection& selection) {
    const quor::Guard guard(this);
    // The edit is committed before anything is mapped, as the new value may sort or filter the
    // rows differently.
    endEdit(true);
    if (!guard.isAlive() || !shown) return;
    ModelSelection inRoot = widened(selection, selectionMode());
    inRoot.removeUnselectable(*shown->rootModel());
    ModelSelection inShown = shown->mapSelectionFromRoot(inRoot);
    // The root selection is passed on as it is, so rows that a filter hides stay selected in the
    // root model.
    useSelection(std::move(inShown), std::move(inRoot));
}

void AbstractModelGrid::useSelection(ModelSelection selection, ModelSelection inRoot) {
    // The two are compared separately, since a filter can change the shown selection while the one
    // in the root stays the same. Both comparisons must come before the members are overwritten.
    const bool hasChanged = !(selection == selected);
    const bool hasChangedInRoot = !(inRoot == rootSelection);
    selected = std::move(selection);
    setRootSelection(std::move(inRoot));
    AbstractGrid::invalidate();
    const quor::Guard guard(this);
    // The editor must not stay open on a cell that has lost the selection.
    if (openEditor() && !isSelected(editedCell().row, editedCell().column)) endEdit(true);
    // Both selections are stored by now, so receivers of either signal see a consistent state.
    if (guard.isAlive() && hasChanged) gridSelectionChanged.emit(selected);
    if (guard.isAlive() && hasChangedInRoot) selectionChanged.emit(rootSelection);
}

void AbstractModelGrid::setRootSelection(ModelSelection selection) {
    rootSelection = std::move(selection);
    // The root model keeps this copy up to date when its rows change. rootSelection stays as it
    // was, so restoreSelection can find out whether something has changed.
    trackedSelection = shown ? shown->rootModel()->track(rootSelection) : nullptr;
}

void AbstractModelGrid::clearSelection() {
    const quor::Guard guard(this);
    endEdit(true);
    if (!guard.isAlive()) return;
    // Otherwise releasing the mouse would select the pressed cell again.
    pendingDrag.reset();
    // The selection in the root may hold hidden rows even if no visible row is selected, and these
    // are cleared too.
    if (!selected.isEmpty() || !rootSelection.isEmpty()) useSelection({}, {});
}

/// Keeps selected what still exists after a change of the model.
void AbstractModelGrid::followSelection() {
    // Without a model there is nothing to map to, and the methods below need one.
    if (!shown) return clearSelection();
    if (behaviour.keepsSelectionByModel) return restoreSelection();
    ModelSelection existing = selected;
    if (existing.removeUnselectable(*shown)) {
        setSelection(existing);
    } else {
        // The same places are still selected, but they may show other rows of the root now.
        updateModelSelection();
    }
}

// Goes from the root to the shown model, so the selection stays with its rows when they are
// sorted, and returns when a filter no longer hides them.
void AbstractModelGrid::restoreSelection() {
    const quor::Guard guard(this);
    ModelSelection inRoot = trackedSelection ? *trackedSelection : ModelSelection();
    // The edited row may be among the removed ones, so the typed text is dropped.
    if (inRoot.removeUnselectable(*shown->rootModel())) endEdit(false);
    if (!guard.isAlive() || !shown) return;
    ModelSelection inShown = shown->mapSelectionFromRoot(inRoot);
    inShown.setRange(shown->mapFromRoot(inRoot.anchor()), shown->mapFromRoot(inRoot.current()));
    useSelection(std::move(inShown), std::move(inRoot));
}

// Reports a change in the root only. The selected places in the grid are the same, so
// gridSelectionChanged isn't emitted.
void AbstractModelGrid::updateModelSelection() {
    ModelSelection inRoot = shown->mapSelectionToRoot(selected);
    inRoot.removeUnselectable(*shown->rootModel());
    if (inRoot == rootSelection) return;
    setRootSelection(std::move(inRoot));
    selectionChanged.emit(rootSelection);
}

bool AbstractModelGrid::isSelected(int row, int column) const {
    return selected.contains(indexOf(row, column));
}

ModelSelection AbstractModelGrid::selectionIn(const quor::Model& other) const {
    return shown ? shown->mapSelectionToModel(selected, &other) : ModelSelection();
}

void AbstractModelGrid::setSelectionFrom(const ModelSelection& selection, const quor::Model& other) {
    if (shown) setSelection(shown->mapSelectionFromModel(&other, selection));
}

// Moves all selected cells or none. If rows 0 and 3 are selected, moving up by one returns false
// and changes nothing, as row 0 has no row above it.
bool AbstractModelGrid::moveSelection(int columns, int rows) {
    if (!shown || rowCount() == 0) return false;
    const quor::Guard guard(this);
    if (selected.isEmpty()) {
        // With no selection, moving down begins at the first row, and any other step at the last
        // row.
        setSelection(ModelSelection(indexOf(rows > 0 ? 0 : rowCount() - 1, 0)));
        if (guard.isAlive()) revealSelection();
        return true;
    }
    ModelSelection moved;
    for (const ModelIndex& index : selected) {
        const auto next = shown->moveIndexBy(index, columns, rows);
        if (!next) return false;
        moved.add(*next);
    }
    const auto anchor = shown->moveIndexBy(selected.anchor(), columns, rows);
    const auto current = shown->moveIndexBy(selected.current(), columns, rows);
    // An end of the range that can't be moved is replaced by the first moved cell.
    moved.setRange(anchor.value_or(moved.first()), current.value_or(moved.first()));
    setSelection(moved);
    if (guard.isAlive()) revealSelection();
    return true;
}

/// Selects one row or cell when an arrow key ends a selection of rows.
void AbstractModelGrid::leaveRows(wxPoint step) {
    const quor::Guard guard(this);
    const auto inTable = [&](ModelIndex row) {
        // A whole row has no column to step from, so the key column is used and the step leads to
        // a cell.
        if (selectionMode() == SelectionMode::CellOrRows) row.setColumn(keyColumn());
        return row;
    };
    const ModelIndex focused = inTable(selected.hasRange() ? selected.current() : selected.first());
    const auto next = shown->moveIndexBy(focused, step.x, step.y);
    // With rows 2 to 5 selected and 5 as the current one, Down selects just row 6. If there is no
    // row 6, the revealed row itself is selected.
    setSelection(ModelSelection(next.value_or(inTable(revealedIndex()))));
    if (guard.isAlive()) revealSelection();
}

void AbstractModelGrid::extendSelection(int columns, int rows) {
    if (!shown || selected.isEmpty()) return;
    const auto end = shown->moveIndexBy(selected.current(), columns, rows);
    if (!end) return;
    const quor::Guard guard(this);
    // The anchor stays and the other end moves. From anchor 3 and current row 5, Down selects 3 to
    // 6, and Up selects 3 to 4.
    setSelection(ModelSelection(selected.anchor(), *end, model()));
    if (guard.isAlive()) revealSelection();
}

void AbstractModelGrid::ensureIndexVisible(const ModelIndex& index) {
    if (index.isValid()) ensureVisible(index.row(), index.column());
}

ModelIndex AbstractModelGrid::revealedIndex() const {
    // The current index may have been deselected by a click or drag, and then the first selected
    // one is shown.
    return selected.contains(selected.current()) ? selected.current() : selected.first();
}

void AbstractModelGrid::revealSelection() {
    if (!selected.isEmpty()) ensureIndexVisible(revealedIndex());
}

void AbstractModelGrid::ensureSourceIndexVisible(const ModelIndex& rootIndex) {
    // If the row has no place in the shown model, an invalid index does nothing here.
    if (shown) ensureIndexVisible(shown->mapFromRoot(rootIndex));
}

void AbstractModelGrid::ensureSourceSelectionVisible(const ModelSelection& selection) {
    if (!selection.isEmpty()) ensureSourceIndexVisible(selection.first());
}

bool AbstractModelGrid::eraseSelection() {
    const quor::Guard guard(this);
    // Copied, as the model may report the removal while it erases, and this changes the selection.
    const ModelSelection erased = selected;
    const std::vector<int> rows = erased.rows();
    // The place has to be noted before the rows are gone, so that a selection can be made near it
    // afterwards.
    const GridCell place{rows.empty() ? -1 : rows.front(), keyColumn()};
    const int count = rowCount();
    // False means that nothing was erased, and the selection is left alone.
    if (!shown || !shown->eraseSelection(erased)) return false;
    if (!guard.isAlive()) return true;
    // If the model hasn't reported the removed rows, other rows are selected in their places now.
    if (rowCount() < count && selected == erased) clearSelection();
    if (guard.isAlive()) selectAfterRemoval(*this, place);
    return true;
}

// Editing.

void AbstractModelGrid::editCurrentCell(bool focus) {
    // Does nothing unless exactly one item is selected. For a whole row, the key column is edited.
    if (isOneSelected()) editCell(selected.first().row(), keyColumn(), focus);
}

void AbstractModelGrid::editLastRow() {
    if (rowCount() == 0) return;
    const quor::Guard guard(this);
    // editCurrentCell works on the selection, so the row has to be selected first.
    setSelection(ModelSelection(indexOf(rowCount() - 1, 0)));
    if (guard.isAlive()) editCurrentCell(true);
}

wxWindow* AbstractModelGrid::createEditor(int row, int column) {
    const ModelIndex index = indexOf(row, column);
    // Null tells the caller that the cell can't be edited.
    if (row < 0 || column < 0 || !editorFactory || !shown) return nullptr;
    if (!(shown->getFlags(index) & Editable)) return nullptr;
    shownEditor = {row, column};
    // Forgets the value of the previous editor. Until a new one is known, followEditedValue
    // doesn't compare anything.
    shownValue.reset();
    const quor::ModelEditorStyle style{look.columnAlignment(column), look.verticalAlignment()};
    // The factory chooses whether it works with the root model or the shown one. destroyEditor has
    // to use the same kind of index.
    return editorFactory->usesSourceIndexes()
               ? editorFactory->createEditor(&viewport(), shown->rootModel(), shown->mapToRoot(index), style,
                                             this)
               : editorFactory->createEditor(&viewport(), model(), index, style, this);
}

void AbstractModelGrid::destroyEditor(wxWindow* window, const TrackedCell& edited) {
    bool keepsWindow = false;
    if (editorFactory && !shown) {
        quor::logging::Log::writeError("Model must not be destroyed before the editor");
    } else if (editorFactory && editorFactory->usesSourceIndexes()) {
        keepsWindow = editorFactory->finishEditor(window, shown->rootModel(), edited.rootIndex(), {}, this);
    } else if (editorFactory) {
        const GridCell cell = edited.cell();
        keepsWindow = editorFactory->finishEditor(window, model(), indexOf(cell.row, cell.column), {}, this);
    }
    // The factory may keep the window for itself. Otherwise it is destroyed after the current
    // event, which may come from the editor.
    if (!keepsWindow) destroyLater(window);
}

/// Moves the editor with its cell. If the cell has been removed, the typed text is dropped.
void AbstractModelGrid::followEditedCell() {
    if (!openEditor() || !shown) return;
    const GridCell cell = editedCell();
    // A cell that is gone loses the typed text. One that is merely out of the shown model, as by a
    // filter, still exists in the root, so its text is committed.
    if (!cell.isValid()) return endEdit(!trackedEditedCell().isGone());
    // Scrolls only if the cell has moved, so that other changes don't disturb the view.
    if (std::exchange(shownEditor, cell) != cell) ensureVisible(cell.row, cell.column);
}

/// Checks the value later, as the change may come from the editor itself.
void AbstractModelGrid::followEditedValueLater() {
    if (openEditor()) App::postToMainThread(this, [this] { followEditedValue(); });
}

/// Updates the editor if the value of its cell has changed.
void AbstractModelGrid::followEditedValue() {
    wxWindow* const focus = wxWindow::FindFocus();
    // False while the user works in another window. The grid then treats the editor as left alone,
    // and must not take the focus.
    const bool isInSight = focus && wxGetTopLevelParent(focus) == wxGetTopLevelParent(this);
    if (isInSight && !isInside(focus, this)) return endEdit(false); // the user has left the editor
    const GridCell cell = editedCell();
    // The call was posted, so the editor may have been closed or its cell removed since then.
    // While the user types, the text isn't replaced.
    if (!openEditor() || !cell.isValid() || !shownValue || (isInSight && isTyping())) return;
    if (*shownValue == cellText(cell.row, cell.column)) return;
    const quor::Guard guard(this);
    // Must be asked before endEdit, which closes the editor.
    const bool hadKeyboard = gtk::holdsFocus(*openEditor());
    endEdit(false);
    // A new editor is opened to show the new value, but only if the old one had the keyboard.
    // Otherwise closing it is enough, as the cell shows the value itself.
    wxWindow* const renewed =
        guard.isAlive() && hadKeyboard ? editCell(cell.row, cell.column, isInSight) : nullptr;
    // In a window that isn't active, the new editor is only noted as the holder of the focus.
    if (renewed && !isInSight) gtk::holdFocus(*renewed);
}

bool AbstractModelGrid::isOpenCheckBox(const ModelIndex& index) const {
    // Masks both flags and compares with one, so the box must be there and must not be fixed.
    return shown && (shown->getFlags(index) & (CheckBox | FixedCheck)) == CheckBox;
}

void AbstractModelGrid::toggleCheck(const ModelIndex& index) {
    if (!isOpenCheckBox(index)) return;
    const quor::Guard guard(this);
    const bool isChecked = !shown->getValue(index, ValueRole::CheckState).toBool();
    const bool isTaken = shown->setValue(index, ValueRole::CheckState, isChecked);
    // The model may refuse the value, and then nothing is reported.
    if (isTaken && guard.isAlive()) checkToggled.emit(index, isChecked);
}

// Drop markers.

void AbstractModelGrid::setDropMarker(quor::ModelDrop where, const ModelIndex& target) {
    dropMarker = DropMarker{where, target};
    // The marker is drawn over the cells by drawOverlay, so no cell has to be marked by
    // invalidate.
    viewport().Refresh();
}

void AbstractModelGrid::clearDropMarker() {
    if (!dropMarker) return;
    dropMarker.reset();
    viewport().Refresh();
}

void AbstractModelGrid::drawOverlay(wxDC& dc) {
    AbstractGrid::drawOverlay(dc);
    if (!dropMarker) return;
    constexpr int thickness = 3;
    const auto& [where, target] = *dropMarker;
    // A target without a column stands for a whole row.
    wxRect area =
        target.column() < 0 ? rowRect(target.row()) : AbstractGrid::cellRect(target.row(), target.column());
    if (target.column() < 1) area = markerRect(area, target);
    dc.SetPen(wxPen(systemColour(wxSYS_COLOUR_HIGHLIGHT), thickness));
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    // A frame means a drop into the target; a line at its top or bottom edge means before or after
    // it.
    if (where == quor::ModelDrop::Into) {
        dc.DrawRectangle(area.x, area.y, area.width, area.height + 1);
    } else {
        const int y = where == quor::ModelDrop::Before ? area.y : area.GetBottom();
        dc.DrawLine(area.x, y, area.GetRight(), y);
    }
}

// Mouse.

void AbstractModelGrid::tellClick(const GridCellHit& hit) {
    const quor::Guard guard(this);
    // Looked up again for each signal, as a receiver of the first one may have changed the model.
    const auto index = [&] { return indexOf(hit.row(), hit.column()); };
    clicked.emit(index());
    if (guard.isAlive() && shown) clickedSource.emit(shown->mapToRoot(index()));
}

// Reports the press and then decides between a drag and a selection. The order matters: a receiver
// of the click may replace the model, so the cell is read only after the signal.
void AbstractModelGrid::onCellMouseDown(const GridCellHit& hit) {
    const quor::Guard guard(this);
    AbstractGrid::onCellMouseDown(hit);
    if (guard.isAlive() && shown && !behaviour.clicksOnRelease) tellClick(hit);
    if (!guard.isAlive() || !shown) return;

    pendingDrag.reset();
    selectionBeforeDrag.reset();
    const GridCell cell = hit.cell();
    // A press outside the cells removes the selection.
    if (!cell.isValid()) return clearSelection();
    const ModelIndex index = widened(indexOf(cell.row, cell.column), selectionMode());
    // A right click within the selection keeps it, so that a context menu can act on all selected
    // cells.
    if (hit.event->RightDown() && (!behaviour.rightClickSelects || selected.contains(index))) return;
    if (hit.event->LeftDown() && dragStarted.hasSlots() && preparesDrag(hit, index)) return;
    const ModelSelection selection = selectionAfterPress(index, *hit.event);
    if (selection.isEmpty()) {
        // clearSelection also commits an open edit and clears hidden rows in the root, which
        // setSelection skips if no visible row is selected.
        clearSelection();
    } else {
        setSelection(selection);
    }
}

/// Prepares a possible drag of the pressed cell. Returns false if the press has to change the selection
/// first.
bool AbstractModelGrid::preparesDrag(const GridCellHit& hit, const ModelIndex& index) {
    const bool selectsOne = selectionPolicy() == SelectionPolicy::Single;
    // An unselected cell has to be selected first, and Ctrl has to toggle its cell, so neither can
    // begin a drag here.
    if (!selectsOne && (!selected.contains(index) || hit.event->ControlDown())) return false;
    pressPosition = hit.event->GetPosition();
    // Until the mouse has moved far enough, the whole selection stays, so that several cells can
    // be dragged together. The cell is tracked, as rows may change before the release.
    pendingDrag = hit.tracked();
    if (selectsOne) setSelection(ModelSelection(index));
    return true;
}

ModelSelection AbstractModelGrid::selectionAfterPress(const ModelIndex& index,
                                                      const wxMouseEvent& press) const {
    const SelectionPolicy policy = selectionPolicy();
    if (policy == SelectionPolicy::None) return {};
    // Shift selects from the anchor to the pressed cell. Only the policy Additive keeps what was
    // selected before.
    if (policy >= SelectionPolicy::Range && press.ShiftDown() && selected.anchor().isValid()) {
        ModelSelection range = policy == SelectionPolicy::Additive ? selected : ModelSelection();
        range.selectRange(selected.anchor(), index, model());
        return range;
    }
    const bool toggles = policy == SelectionPolicy::Toggle || policy == SelectionPolicy::Additive ||
                         (policy == SelectionPolicy::Extended && press.ControlDown());
    if (!toggles) return ModelSelection(index);
    // If whole rows are selected, a pressed cell stands for its row. With row 2 selected, pressing
    // cell (5, 1) adds (5, -1).
    const bool isInRows =
        selectionMode() == SelectionMode::CellOrRows && !selected.isEmpty() && selected.first().column() < 0;
    ModelSelection toggled = selected;
    toggled.toggle(isInRows ? widened(index, SelectionMode::Rows) : index);
    // The anchor is set even if the cell has just been deselected. dragSelection recognizes by
    // this that a drag has to deselect.
    toggled.setRange(index, index);
    return toggled;
}

void AbstractModelGrid::onCellDrag(const GridCellHit& hit) {
    if (!shown || selected.isEmpty()) return;
    if (!pendingDrag) {
        if (!behaviour.dragsAtOnce) dragSelection(indexOf(hit.row(), hit.column()));
        return;
    }
    const wxPoint way = hit.event->GetPosition() - pressPosition;
    const int least[]{wxSystemSettings::GetMetric(wxSYS_DRAG_X), wxSystemSettings::GetMetric(wxSYS_DRAG_Y)};
    // Compares squares, which saves a root. If both metrics are 8, the limit is 128: a way of (8,
    // 8) is not yet a drag, but (9, 8) with 145 is.
    const bool isFar = way.x * way.x + way.y * way.y > least[0] * least[0] + least[1] * least[1];
    if (!isFar && !behaviour.dragsAtOnce) return;
    // Reset before the signal, so that the release of the mouse doesn't select the pressed cell.
    pendingDrag.reset();
    startDrag(hit);
}

void AbstractModelGrid::startDrag(const GridCellHit& hit) {
    stopDragging();
    if (viewport().HasCapture()) viewport().ReleaseMouse(); // the receiver of the signal captures the mouse
    dragStarted.emit(hit);
}

void AbstractModelGrid::dragSelection(const ModelIndex& index) {
    const SelectionPolicy policy = selectionPolicy();
    const ModelIndex anchor = selected.anchor();
    // The mouse is still in the pressed cell, and there is nothing to extend.
    if (index == anchor && selected.count() == 1) return;
    if (policy == SelectionPolicy::Single) return setSelection(ModelSelection(index));
    ModelSelection range(anchor, index, model());
    if (policy == SelectionPolicy::Toggle || policy == SelectionPolicy::Range) return setSelection(range);

    // Each step starts from the selection before the drag, so the range can shrink again. With
    // rows 1 and 5 selected and 5 as the anchor, a drag to 8 gives 1 and 5 to 8; going back to 6
    // gives 1, 5 and 6.
    if (!selectionBeforeDrag) selectionBeforeDrag = selected;
    // The press has deselected the anchor, so the drag deselects too. If rows 2 to 6 were selected
    // and 4 was pressed, a drag to 5 leaves 2, 3 and 6.
    if (!selectionBeforeDrag->contains(anchor)) {
        return setSelection(without(*selectionBeforeDrag, widened(range, selectionMode())));
    }
    ModelSelection extended = *selectionBeforeDrag;
    extended.selectRange(anchor, index, model());
    setSelection(extended);
}

void AbstractModelGrid::onMouse(wxMouseEvent& event) {
    const quor::Guard guard(this);
    // The selection is settled before the base class handles the release.
    if (event.LeftUp()) endPendingDrag();
    if (guard.isAlive()) AbstractGrid::onMouse(event);
}

void AbstractModelGrid::onCaptureLost() {
    const quor::Guard guard(this);
    // No release will follow, so the press is ended here in the same way.
    endPendingDrag();
    if (guard.isAlive()) AbstractGrid::onCaptureLost();
}

/// Selects only the pressed cell if the press didn't become a drag.
void AbstractModelGrid::endPendingDrag() {
    // Emptied first, so that a call from a receiver of the selection signals finds nothing to do.
    const auto pressed = std::exchange(pendingDrag, {});
    const GridCell cell = pressed ? pressed->cell() : GridCell();
    // The cell is invalid if it was removed while the button was down.
    if (cell.isValid()) setSelection(ModelSelection(indexOf(cell.row, cell.column)));
}

// Asks the renderer for the place of the box. It may depend on the text, so the text and the font
// of the viewport are supplied as for painting.
bool AbstractModelGrid::isInCheckBox(const GridCellHit& hit) {
    const GridCell cell = hit.cell();
    MeasureDc dc(viewport().GetFont());
    GridCellRenderInfo info(*this, dc, cell.row, cell.column, cellRect(cell.row, cell.column));
    info.text = cellText(cell.row, cell.column);
    return cellRenderer().checkBoxRect(info).Contains(hit.position());
}

void AbstractModelGrid::onCellClick(const GridCellHit& hit) {
    const quor::Guard guard(this);
    if (shown && behaviour.clicksOnRelease) tellClick(hit);
    if (!guard.isAlive()) return;
    const ModelIndex index = indexOf(hit.row(), hit.column());
    // A click beside the box only counts as a click on the cell.
    if (shown && shown->getFlags(index) & CheckBox && isInCheckBox(hit)) toggleCheck(index);
    if (guard.isAlive()) AbstractGrid::onCellClick(hit);
}

void AbstractModelGrid::onCellDoubleClick(const GridCellHit& hit) {
    if (!shown || hit.isBelowRows || !hit.cell().isValid()) return;
    const quor::Guard guard(this);
    const auto index = [&] { return indexOf(hit.row(), hit.column()); };
    // Selects the cell, as the first click may have selected something else.
    const SelectionPolicy policy = selectionPolicy();
    // Under these policies each click toggles, so selecting the cell here would undo what the
    // clicks have done.
    const bool toggles = policy == SelectionPolicy::Toggle || policy == SelectionPolicy::Additive;
    if (policy != SelectionPolicy::None && !toggles && !hit.event->HasAnyModifiers())
        setSelection(ModelSelection(index()));
    if (!guard.isAlive()) return;
    doubleClicked.emit(index());
    if (guard.isAlive()) activated.emit(index());
    // Mapping to the root needs a model, and a receiver of the signals before may have removed it.
    if (guard.isAlive() && shown) activatedSource.emit(shown->mapToRoot(index()));
    if (guard.isAlive() && behaviour.doubleClickTogglesCheckBox) toggleCheck(index());
    if (guard.isAlive()) AbstractGrid::onCellDoubleClick(hit);
}

void AbstractModelGrid::onContextMenu(wxContextMenuEvent& event) {
    const quor::Guard guard(this);
    AbstractGrid::onContextMenu(event);
    if (!guard.isAlive() || (!rightClicked.hasSlots() && !contextMenu.hasSlots())) return;
    // Marks the event as handled, so that no parent window shows a menu as well.
    event.Skip(false);
    // Uses the shown selection, as the model selection may begin with a hidden row.
    const ModelIndex first = shown ? shown->mapToRoot(selected.first()) : ModelIndex();
    rightClicked.emit(first);
    if (guard.isAlive()) contextMenu.emit(first, event.GetPosition());
}

// Keyboard.

void AbstractModelGrid::onKeyDown(wxKeyEvent& event) {
    // Remembered for onKeyUp, which activates the row when Enter is released.
    wasEnterPressed = isEnter(event);
    const wxPoint step = stepOf(event.GetKeyCode());
    // With modifiers other than Shift, the key may be a shortcut.
    const bool isPlain = !(event.GetModifiers() & ~wxMOD_SHIFT);
    // The order of these checks decides what an arrow key does: it expands a row, extends the
    // selection with Shift, leaves a selection of rows, or is left to the base class.
    if (isPlain && step.x != 0 && expandWithArrow(step.x)) return;
    if (isPlain && step != wxPoint() && event.ShiftDown() && selectionPolicy() >= SelectionPolicy::Toggle) {
        return extendSelection(step.x, step.y);
    }
    const bool hasRows = selected.count() > 1 || selectsRowOfCells();
    if (isPlain && step != wxPoint() && shown && hasRows) return leaveRows(step);
    const quor::Guard guard(this);
    // In a dialog, Enter is meant for the default button, except in a table for typing.
    const bool ends = !editsOnTyping() && dynamic_cast<wxDialog*>(wxGetTopLevelParent(this));
    const bool toggles = (wasEnterPressed && !ends) || event.GetKeyCode() == WXK_SPACE;
    // The activation follows only on release, but the press has to be marked as used now.
    bool isUsed = wasEnterPressed && activated.hasSlots() && !selected.isEmpty();
    const ModelIndex box = indexOf(selected.first().row(), keyColumn());
    // The box of the key column is toggled, also if the whole row is selected.
    if (isPlain && toggles && behaviour.keysToggleCheckBox && isOneSelected() && isOpenCheckBox(box)) {
        isUsed = true;
        toggleCheck(box);
    }
    if (!guard.isAlive()) return;
    AbstractGrid::onKeyDown(event);
    if (isUsed) event.Skip(false); // otherwise the dialog's default button would get the key, too
}

/// Expands or collapses the selected row, if the arrow key can't move to another column.
bool AbstractModelGrid::expandWithArrow(int columns) {
    // With several columns, the arrows expand only a selected whole row, as they otherwise move
    // between cells.
    if (selected.isEmpty() || selectsRowOfCells() || (columnCount() > 1 && selected.first().column() >= 0))
        return false;
    setExpanded(selected.first(), columns > 0);
    return true;
}

void AbstractModelGrid::onKeyUp(wxKeyEvent& event) {
    // Both press and release must have happened here. An Enter that was pressed in another window
    // and released in this one doesn't activate anything.
    const bool isOurs = std::exchange(wasEnterPressed, false) && isEnter(event);
    if (isOurs && activated.hasSlots() && !selected.isEmpty()) {
        activated.emit(selected.first());
    } else {
        AbstractGrid::onKeyUp(event);
    }
}

bool AbstractModelGrid::tabMovesBetweenCells() const {
    constexpr int flags = Editable | CheckBox;
    // Both flags have to be set: a cell that can be edited but has no box isn't enough.
    return shown && selected.count() == 1 && (shown->getFlags(selected.first()) & flags) == flags;
}

} // namespace qwx
