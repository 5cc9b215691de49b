#pragma once

class wxKeyEvent;

namespace qwx {

class AbstractGrid;

/// What keys do in a grid: they move the selection, edit the current cell, delete rows, and go on from cell
/// to cell. Keys that are none of the grid's are skipped.
class GridKeyboard {
  public:
    explicit GridKeyboard(AbstractGrid& grid) : grid(grid) {}

    /// Whether Delete and Backspace erase what is selected.
    bool deletes = true;

    // After each of these, the grid may be gone.
    void onKeyDown(wxKeyEvent& event);
    /// What is typed over a cell is the first character in its editor.
    void onChar(wxKeyEvent& event);

  private:
    void moveToEnd(const wxKeyEvent& event);

    AbstractGrid& grid;
};

} // namespace qwx
