#pragma once

#include "framework/base/string.h"

class wxKeyEvent;

namespace qwx {

class AbstractGrid;

/// What keys do in a grid: they move the selection, edit the current cell, delete rows, go on from cell to
/// cell, and find rows. Keys that are none of the grid's are skipped.
class GridKeyboard {
  public:
    explicit GridKeyboard(AbstractGrid& grid) : grid(grid) {}

    /// Whether Delete and Backspace erase what is selected.
    bool deletes = true;

    /// Whether typing selects the next row whose first cell begins with what was typed. The same character
    /// twice goes on to the next row that begins with it.
    bool finds = true;

    /// Inside of a text that is being typed, a space is a part of that, and does nothing else.
    bool isTypedSpace(const wxKeyEvent& event);

    // After each of these, the grid may be gone.
    void onKeyDown(wxKeyEvent& event);
    /// Where typing edits, it is the first character in the cell's editor.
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
