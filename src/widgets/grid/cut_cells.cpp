/*
 * Measures a cell's text with the grid's own renderer and compares the result with the cell's
 * width.
 */
#include "widgets/grid/cut_cells.h"

#include <wx/renderer.h>

#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/cell_renderer.h"

namespace qwx {

int missingCellWidth(const AbstractGrid& grid, int row, int column, bool isBold) {
    if (grid.isWrappedColumn(column)) return 0;
    constexpr int gapsOfCheckBox = 10;
    wxFont font = grid.viewport().GetFont();
    // This changes a copy of the font, so the viewport keeps its own.
    if (isBold) font.MakeBold();
    MeasureDc dc(font);
    auto& shown = const_cast<AbstractGrid&>(grid); // renderers need a grid that isn't constant
    const wxRect room = grid.cellRect(row, column);
    GridCellRenderInfo info(shown, dc, row, column, room, grid.cellState(row, column));
    info.text = grid.cellText(row, column);
    if (info.text.empty()) return 0;
    int width = grid.cellRenderer().preferredSize(info).x;
    // With a preferred width of 90, a check box of 16 and a room of 100, the result is 90 + 16 +
    // 10 - 100 = 16.
    if (info.state.has(CellState::CheckBox))
        width += wxRendererNative::Get().GetCheckBoxSize(&shown).x + gapsOfCheckBox;
    return width - room.width;
}

} // namespace qwx
