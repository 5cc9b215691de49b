/*
 * Shows a list through a proxy that breaks it into rows of several columns. A resize or a new cell
 * width leads to reflow, which changes the proxy only if the number of columns differs.
 */
#include "widgets/grid/reflow_grid.h"

#include <algorithm>

namespace qwx {

ReflowGrid::ReflowGrid(wxWindow* parent) : ModelGrid(parent, wxVSCROLL | wxHSCROLL | wxBORDER_THEME) {
    setColumnAxis(std::make_unique<GridAxisAutoVariable>());
    setHotTracking(true);
    setFindsByTyping(false); // the search only checks the first column
    AbstractModelGrid::setModel(&columns);
}

void ReflowGrid::setCellWidth(int width) {
    cellWidth = width;
    reflow();
}

void ReflowGrid::setModel(quor::Model* list) {
    // The grid is detached while the proxy changes its source, and stays without a model if the
    // list is null.
    AbstractModelGrid::setModel(nullptr);
    columns.setSourceModel(list);
    if (list) AbstractModelGrid::setModel(&columns);
}

void ReflowGrid::onSize(wxSizeEvent& event) {
    ModelGrid::onSize(event);
    reflow();
}

/// Selects the last item if a key has moved into the empty part of the last row.
void ReflowGrid::onKeyDown(wxKeyEvent& event) {
    const bool wasSelected = !selection().isEmpty();
    const quor::Guard guard(this);
    ModelGrid::onKeyDown(event);
    // An empty list is left out, as its last row would be -1.
    if (!guard.isAlive() || !wasSelected || !selection().isEmpty() || columns.rowCount() == 0) return;
    setModelSelection(quor::ModelSelection(quor::ModelIndex(columns.rootModel()->rowCount() - 1, 0)));
    if (guard.isAlive()) revealSelection();
}

void ReflowGrid::reflow() {
    // A width of 350 with cells of 100 gives 3 columns, and a width of 80 still gives one.
    const int count = cellWidth < 1 ? 1 : std::max(GetClientSize().x / cellWidth, 1);
    if (count == columns.columnCount()) return;
    // Kept in the list's own indexes, as an item's row and column in the grid change with the
    // number of columns.
    const quor::ModelSelection kept = modelSelection();
    const quor::Guard guard(this);
    columns.setColumns(count);
    if (guard.isAlive()) setModelSelection(kept);
}

} // namespace qwx
