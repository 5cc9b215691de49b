/*
 * Finds the step of a page from pixel positions, so rows may differ in height.
 */
#include "widgets/grid/page_step.h"

#include "widgets/grid/abstract_grid.h"
#include "widgets/windows/panel.h"

namespace qwx {

int pageStep(const AbstractGrid& grid, int direction) {
    const quor::ModelSelection& selected = grid.selection();
    if (selected.isEmpty()) return direction;
    const int row = (selected.hasRange() ? selected.current() : selected.first()).row();
    const int height = grid.viewport().GetClientSize().y;
    const GridAxis& rows = grid.rowAxis();
    // With rows of 20 pixels, a height of 100 and row 10 selected, down gives row 14 and up gives
    // row 6.
    const int next = direction < 0 ? rows.indexAt(rows.itemStart(row + 1) - height - 1) + 1
                                   : rows.indexAt(rows.itemStart(row) + height) - 1;
    const int step = next - row;
    // A row taller than the window would give no step, so the selection moves by one row.
    return step * direction > 0 ? step : direction;
}

} // namespace qwx
