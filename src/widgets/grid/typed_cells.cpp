#include "widgets/grid/typed_cells.h"

#include <algorithm>
#include <vector>

#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/grid_in_use.h"
#include "widgets/windows/document_steps.h"

namespace qwx {

namespace {

struct TypedCell {
    quor::GuardedPtr<const AbstractGrid> grid;
    TrackedCell cell;
    quor::String text;
    FieldSteps steps; ///< the document since
};

/// There is one keyboard.
std::vector<TypedCell> typedCells;
FieldSteps beforeEdit;

quor::String textOf(const AbstractGrid& grid, GridCell cell) {
    return cell.isValid() ? grid.cellText(cell.row, cell.column) : quor::String();
}

/// An earlier undo may have made all rows anew, and in another order. One of them has the text again.
GridCell placeOf(const TypedCell& typed) {
    const GridCell tracked = typed.cell.cell();
    if (!tracked.isValid() || textOf(*typed.grid, tracked) == typed.text) return tracked;
    for (int row = 0; row < typed.grid->rowCount(); ++row)
        if (textOf(*typed.grid, {row, tracked.column}) == typed.text) return {row, tracked.column};
    return tracked;
}

} // namespace

void noteOpenedCell() {
    beforeEdit = FieldSteps::begin();
}

void noteTypedCell(const AbstractGrid& grid, const TrackedCell& cell) {
    if (beforeEdit.areNewest()) return;
    constexpr size_t most = 100;
    if (typedCells.size() == most) typedCells.erase(typedCells.begin());
    typedCells.push_back({&grid, cell, textOf(grid, cell.cell()), FieldSteps::begin()});
}

void goBackToTypedCell() {
    AbstractGrid* const grid = gridInUse().get();
    const auto typed = std::ranges::find_if(
        typedCells, [&](const TypedCell& each) { return each.grid == grid && each.steps.areNewest(); });
    if (!grid || typed == typedCells.end()) return;
    const GridCell cell = placeOf(*typed);
    if (!cell.isValid()) return;
    const quor::Guard guard(grid);
    if (!grid->isSelected(cell.row, cell.column))
        grid->setSelection(quor::ModelSelection(grid->indexOf(cell.row, cell.column)));
    if (guard.isAlive()) grid->setUserCell(cell);
}

} // namespace qwx
