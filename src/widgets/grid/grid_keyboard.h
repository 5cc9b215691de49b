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

    /// True if typing selects the next row whose first cell begins with the typed text. Typing the same
    /// character twice goes to the next row that begins with it.
    bool finds = true;

    /// True for a space in the text that the user is typing to find a row. It has no other effect then.
    bool isTypedSpace(const wxKeyEvent& event);

    // Each of these functions may destroy the grid.
    void onKeyDown(wxKeyEvent& event);
    /// Handles a typed character. It searches for a row or, if typing edits cells, goes into the cell's
    /// editor.
    void onChar(wxKeyEvent& event);

  private:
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
