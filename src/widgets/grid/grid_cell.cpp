/*
 * Follows a cell by its index in the root model, which the constructor has that model track. To
 * find the present place, cell() maps the tracked index back through the grid's current model.
 */
#include "widgets/grid/grid_cell.h"

#include "framework/models/model.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

using quor::ModelIndex;

TrackedCell::TrackedCell(const AbstractGrid& grid, GridCell cell) : grid(&grid), place(cell) {
    quor::Model* const model = grid.model();
    if (!model || cell.row < 0) return;
    const ModelIndex index = model->mapToRoot(grid.indexOf(cell.row, cell.column));
    if (index.isNull()) return;
    root = model->rootModel();
    tracked = root->track(quor::ModelSelection(index));
}

ModelIndex TrackedCell::rootIndex() const {
    return tracked && root ? tracked->first() : ModelIndex();
}

bool TrackedCell::isGone() const {
    // False for a cell that was never tracked, such as one without a model.
    return tracked && rootIndex().isNull();
}

GridCell TrackedCell::cell() const {
    if (!tracked) return place;
    quor::Model* const model = grid ? grid->model() : nullptr;
    const ModelIndex index = rootIndex();
    // An index of another root model means nothing in the grid's present one.
    if (!model || index.isNull() || root != model->rootModel()) return {};
    const ModelIndex shown = model->mapFromRoot(index);
    return {shown.row(), shown.column()};
}

wxPoint GridCellHit::position() const {
    return grid.cellStart(cell()) + offset;
}

} // namespace qwx
