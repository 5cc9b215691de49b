#pragma once

namespace qwx {

class AbstractGrid;

/// How much wider the text of a cell is than its room; 0 or less for one that is seen whole.
int missingCellWidth(const AbstractGrid& grid, int row, int column, bool isBold = false);

} // namespace qwx
