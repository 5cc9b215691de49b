#pragma once

#include <functional>
#include <optional>

#include "framework/base/string.h"
#include "framework/models/model_selection.h"

class wxKeyEvent;
class wxWindow;

namespace qwx {
class AbstractModelGrid;
}

/// The selected cells as spreadsheets exchange them. Rows behind the last one are left out.
quor::String copiedCells(const quor::ModelSelection& selection, int rowCount, int columnCount,
                         const std::function<quor::String(int row, int column)>& text);

/// Where pasted cells begin; invalid without a selection.
quor::ModelIndex firstCellOf(const quor::ModelSelection& selection);

/// The clipboard's text without white space around it. Nothing when there is none, or the user has been told
/// why it can't be read. The window may have gone meanwhile.
std::optional<quor::String> textToPaste(wxWindow& window);
void tellIncompatible(wxWindow& window, const quor::String& pasted);

/// Ctrl+A, Ctrl+C and Ctrl+V. While a cell is edited, only several that are pasted, and Enter: it leads to
/// the next row, below the cell where typing in this one began. False for all else. What is typed while
/// nothing is selected begins the empty row at the end.
bool takeCellsKey(const wxKeyEvent& event, qwx::AbstractModelGrid& grid, int rowCount,
                  const std::function<void()>& copy, const std::function<void()>& paste);

/// The row that the user has just added between others is a new one like that at the end: behind it he goes
/// on to the next new one, and doesn't replace the row below.
void beginRow(const qwx::AbstractModelGrid& grid, int row);
