/*
 * Remembers the cells where typing has changed the document, so that they can be selected again
 * before an undo. Opening an editor marks the document's steps. Once the text is taken, the cell
 * is kept with its row's texts, unless the document has had no step since that mark. Going back
 * picks the entry of the grid in use whose own mark is still the newest.
 */
#include "widgets/grid/typed_cells.h"

#include <algorithm>
#include <vector>

#include "framework/base/string_list.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/grid_in_use.h"
#include "widgets/windows/document_steps.h"

namespace qwx {

namespace {

struct TypedCell {
    quor::GuardedPtr<const AbstractGrid> grid;
    TrackedCell cell;
    quor::StringList row; ///< its texts then
    FieldSteps steps;     ///< the document since
};

/// There is one keyboard.
std::vector<TypedCell> typedCells;
FieldSteps beforeEdit;

quor::StringList textsOfRow(const AbstractGrid& grid, int row) {
    quor::StringList texts;
    if (row < 0 || row >= grid.rowCount()) return texts;
    for (int column = 0; column < grid.columnCount(); ++column) texts.push_back(grid.cellText(row, column));
    return texts;
}

/// An earlier undo may have made all rows anew, and in another order. One of them has the texts again.
GridCell placeOf(const TypedCell& typed) {
    const GridCell tracked = typed.cell.cell();
    // The tracked row comes first, so that among rows with equal texts the right one wins. It is
    // also the fallback if no row matches.
    if (!tracked.isValid() || textsOfRow(*typed.grid, tracked.row) == typed.row) return tracked;
    for (int row = 0; row < typed.grid->rowCount(); ++row)
        if (textsOfRow(*typed.grid, row) == typed.row) return {row, tracked.column};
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
    typedCells.push_back({&grid, cell, textsOfRow(grid, cell.cell().row), FieldSteps::begin()});
}

void goBackToTypedCell() {
    AbstractGrid* const grid = gridInUse().get();
    const auto typed = std::ranges::find_if(
        typedCells, [&](const TypedCell& each) { return each.grid == grid && each.steps.areNewest(); });
    // Without a grid in use, the search may still hit an entry whose grid is gone, so both checks
    // are needed.
    if (!grid || typed == typedCells.end()) return;
    const GridCell cell = placeOf(*typed);
    if (!cell.isValid()) return;
    const quor::Guard guard(grid);
    if (!grid->isSelected(cell.row, cell.column))
        grid->setSelection(quor::ModelSelection(grid->indexOf(cell.row, cell.column)));
    // Selecting may have destroyed the grid.
    if (guard.isAlive()) grid->setUserCell(cell);
}

} // namespace qwx
