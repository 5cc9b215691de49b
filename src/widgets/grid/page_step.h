#pragma once

namespace qwx {

class AbstractGrid;

/// By how many rows Page Up (-1) and Page Down (1) move the grid's selection.
int pageStep(const AbstractGrid& grid, int direction);

} // namespace qwx
