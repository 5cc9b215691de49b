#pragma once

#include "framework/base/string.h"

namespace qwx {

class AbstractGrid;

/// Return the first row, from `first` on, whose text in the column begins with the given text
/// (`findRowStartingWith`) or equals it (`findRow`). Case doesn't matter. -1 if there is none.
int findRowStartingWith(const AbstractGrid& grid, const quor::String& text, int column, int first = 0);
int findRow(const AbstractGrid& grid, const quor::String& text, int column, int first = 0);
/// Do the same, select the cell, and give the grid the focus. Return false if there is no such row. May
/// destroy the grid.
bool selectRowStartingWith(AbstractGrid& grid, const quor::String& text, int column, int first = 0);
bool selectRow(AbstractGrid& grid, const quor::String& text, int column, int first = 0);

} // namespace qwx
