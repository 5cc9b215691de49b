#pragma once

namespace qwx {

class AbstractGrid;

/// Returns by how many pixels the text of a cell is wider than its room. 0 or less if the whole text is
/// visible.
int missingCellWidth(const AbstractGrid& grid, int row, int column, bool isBold = false);

} // namespace qwx
