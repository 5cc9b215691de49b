#pragma once

#include "framework/base/string.h"

namespace qwx {

class AbstractGrid;

/// Return the first row, beginning with `first`, whose text in the column begins with the given text, or
/// equals it. Case doesn't matter. -1 if there is none.
int findRowStartingWith(const AbstractGrid& grid, const quor::String& text, int column, int first = 0);
int findRow(const AbstractGrid& grid, const quor::String& text, int column, int first = 0);
/// Do the same, and select the cell. Return false if there is none. May destroy the grid.
bool selectRowStartingWith(AbstractGrid& grid, const quor::String& text, int column, int first = 0);
bool selectRow(AbstractGrid& grid, const quor::String& text, int column, int first = 0);

} // namespace qwx
