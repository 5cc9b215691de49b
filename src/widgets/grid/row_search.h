#pragma once

#include "framework/base/string.h"

namespace qwx {

class AbstractGrid;

/// Return the first row, from `first` on, whose text in the column begins with the given text or equals it,
/// ignoring case. -1 if there is none.
int findRowStartingWith(const AbstractGrid& grid, const quor::String& text, int column, int first = 0);
int findRow(const AbstractGrid& grid, const quor::String& text, int column, int first = 0);
/// Do the same, select the cell, and give the grid the focus. Return false if no row is found. May destroy
/// the grid.
bool selectRowStartingWith(AbstractGrid& grid, const quor::String& text, int column, int first = 0);
bool selectRow(AbstractGrid& grid, const quor::String& text, int column, int first = 0);

} // namespace qwx
