#pragma once

#include "framework/base/string.h"

namespace qwx {

class AbstractGrid;

/// The first row from `first` on whose text in the column begins with the given one, or is it. Neither minds
/// the case. -1 when there is none.
int findRowStartingWith(const AbstractGrid& grid, const quor::String& text, int column, int first = 0);
int findRow(const AbstractGrid& grid, const quor::String& text, int column, int first = 0);
/// The same, and selects the cell. Afterwards the grid may be gone.
bool selectRowStartingWith(AbstractGrid& grid, const quor::String& text, int column, int first = 0);
bool selectRow(AbstractGrid& grid, const quor::String& text, int column, int first = 0);

} // namespace qwx
