#include "widgets/grid/model_grid.h"

#include "framework/base/log.h"
#include "widgets/core/destroy_later.h"
#include "widgets/core/panel.h"

namespace qwx {

using quor::ModelFlag::CheckBox;
using quor::ModelFlag::Editable;
using quor::ModelFlag::Greyed;

void AbstractModelGrid::setModel(quor::Model* model) {
    if (shown == model) return;
    clearSelection();
    if (shown) {
        shown->changed.disconnect(this);
        shown->rowsInserted.disconnect(this);
        shown->rowsRemoved.disconnect(this);
        shown->layoutChanged.disconnect(this);
    }
    shown = model;
    if (model) {
        model->changed.connect(this, [this](const quor::ModelSelection& cells) { invalidate(cells); });
        model->rowsInserted.connect(this, &AbstractModelGrid::readCounts);
        model->rowsRemoved.connect(this, &AbstractModelGrid::readCounts);
        model->layoutChanged.connect(this, &AbstractModelGrid::readCounts);
    }
    for (GridHeader* const header : {columnHeader(), rowHeader()}) {
        if (header) header->setModel(model);
    }
    readCounts();
    modelChanged.emit(model);
}

void AbstractModelGrid::readCounts() {
    columnAxis().setCount(shown ? shown->columnCount() : 0);
    setRowCount(shown ? shown->rowCount() : 0);
}

quor::String AbstractModelGrid::cellText(int row, int column) const {
    return shown ? shown->getText(indexOf(row, column)) : quor::String();
}

quor::String AbstractModelGrid::cellToolTip(int row, int column) const {
    return shown ? shown->getText(indexOf(row, column), quor::ValueRole::SecondText) : quor::String();
}

int AbstractModelGrid::columnSpan(int row, int column) const {
    return shown ? shown->columnSpan(indexOf(row, column)) : 0;
}

int AbstractModelGrid::rowSpan(int row, int column) const {
    return shown ? shown->rowSpan(indexOf(row, column)) : 0;
}

int AbstractModelGrid::cellState(int row, int column) const {
    int state = AbstractGrid::cellState(row, column);
    if (isSelected(row, column)) state |= CellState::Selected;
    if (!shown) return state;
    const quor::ModelIndex index = indexOf(row, column);
    const int flags = shown->getFlags(index);
    if (flags & Greyed) state |= CellState::Disabled;
    if (!(flags & CheckBox)) return state;
    const int check = shown->getValue(index, quor::ValueRole::CheckState).toInt();
    return state | CellState::CheckBox |
           (check == 1   ? CellState::Checked
            : check == 2 ? CellState::Undetermined
                         : 0);
}

quor::ModelIndex AbstractModelGrid::indexOf(int row, int column) const {
    return shown ? shown->index(row, column) : quor::ModelIndex();
}

void AbstractModelGrid::setSelection(const quor::ModelSelection& selection) {
    if (!shown || selection == selected) return;
    selected = selection;
    if (selectionMode() == SelectionMode::Rows) selected.setWholeRows();
    selected.removeUnselectable(*shown);
    AbstractGrid::invalidate();
    const quor::Guard guard(this);
    gridSelectionChanged.emit(selected);
    if (guard.isAlive()) selectionChanged.emit(shown->mapSelectionToRoot(selected));
}

void AbstractModelGrid::clearSelection() {
    endEdit(true);
    setSelection({});
}

bool AbstractModelGrid::isSelected(int row, int column) const {
    return selected.contains(indexOf(row, column));
}

void AbstractModelGrid::ensureIndexVisible(const quor::ModelIndex& index) {
    ensureVisible(index.row(), index.column());
}

void AbstractModelGrid::revealSelection() {
    if (!selected.isEmpty()) ensureIndexVisible(selected.first());
}

void AbstractModelGrid::editCurrentCell(bool focus) {
    if (!selected.isEmpty()) editCell(selected.first().row(), selected.first().column(), focus);
}

wxWindow* AbstractModelGrid::createEditor(int row, int column) {
    const quor::ModelIndex index = indexOf(row, column);
    if (!editorFactory || !shown || !(shown->getFlags(index) & Editable)) return nullptr;
    const quor::ModelEditorStyle style{columnAlignment(column), verticalAlignment()};
    return editorFactory->usesSourceIndexes()
               ? editorFactory->createEditor(&viewport(), shown->rootModel(), shown->mapToRoot(index), style,
                                             this)
               : editorFactory->createEditor(&viewport(), model(), index, style, this);
}

void AbstractModelGrid::destroyEditor(wxWindow* window, int row, int column) {
    const quor::ModelIndex index = indexOf(row, column);
    bool keepsWindow = false;
    if (editorFactory && !shown) {
        quor::logging::Log::writeError("Model must not be destroyed before the editor");
    } else if (editorFactory && editorFactory->usesSourceIndexes()) {
        keepsWindow =
            editorFactory->finishEditor(window, shown->rootModel(), shown->mapToRoot(index), {}, this);
    } else if (editorFactory) {
        keepsWindow = editorFactory->finishEditor(window, model(), index, {}, this);
    }
    if (!keepsWindow) destroyLater(window);
}

void AbstractModelGrid::onCellMouseDown(const GridCellHit& hit) {
    const quor::Guard guard(this);
    AbstractGrid::onCellMouseDown(hit);
    const quor::ModelIndex index = guard.isAlive() ? indexOf(hit.row, hit.column) : quor::ModelIndex();
    if (!index.isValid()) return;
    clicked.emit(index);
    if (guard.isAlive()) setSelection(quor::ModelSelection(index));
}

void AbstractModelGrid::onCellDoubleClick(const GridCellHit& hit) {
    const quor::Guard guard(this);
    const quor::ModelIndex index = indexOf(hit.row, hit.column);
    doubleClicked.emit(index);
    if (guard.isAlive()) activated.emit(index);
    if (guard.isAlive()) AbstractGrid::onCellDoubleClick(hit);
}

} // namespace qwx
