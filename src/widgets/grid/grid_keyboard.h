#pragma once

#include "framework/base/string.h"

class wxKeyEvent;

namespace qwx {

class AbstractGrid;

/// Handles keys in a grid. They move the selection, edit the current cell, delete rows, go to the next cell,
/// and search for rows. Other keys are passed on.
class GridKeyboard {
  public:
    explicit GridKeyboard(AbstractGrid& grid) : grid(grid) {}

    /// True if Delete and Backspace erase the selection.
    bool deletes = true;

    /// True if typing selects the next row whose first cell begins with the typed text.
    bool finds = true;

    /// True for a space in the text that the user is typing to find a row.
    bool isTypedSpace(const wxKeyEvent& event);

    // Each of these functions may destroy the grid.
    void onKeyDown(wxKeyEvent& event);
    /// Handles a typed character, which searches for a row or edits the cell.
    void onChar(wxKeyEvent& event);

  private:
    void selectAll();
    void moveToEnd(const wxKeyEvent& event, int row);
    void edit(wxChar character);
    bool isPauseOver(const wxKeyEvent& event);
    bool search(wxChar character, const wxKeyEvent& event);
    bool find(const quor::String& text);

    AbstractGrid& grid;
    quor::String typed;
    long lastFind = 0;
};

} // namespace qwx
