#include "widgets/grid/cut_cells.h"

#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

int missingCellWidth(const AbstractGrid& grid, int row, int column, bool isBold) {
    constexpr int paddings = 8;
    wxFont font = grid.viewport().GetFont();
    if (isBold) font.MakeBold();
    const int width = MeasureDc(font).GetTextExtent(grid.cellText(row, column)).x;
    return width + paddings - grid.cellRect(row, column).width;
}

} // namespace qwx
