#pragma once

#include <chrono>
#include <set>
#include <vector>

#include <wx/gdicmn.h>

#include "framework/base/string.h"

class wxDC;
class wxIdleEvent;

namespace quor {
class ModelSelection;
}

namespace qwx {

class AbstractGrid;
struct GridCellRenderInfo;

/// Computes the heights of rows in a grid with wrapped columns. Visible rows are measured first, and the
/// others little by little while the program is idle.
class WrappedRows {
  public:
    static constexpr int maximumLines = 6;

    explicit WrappedRows(AbstractGrid& grid) : grid(grid) {}

    void wrapColumn(int column);
    bool isWrapped(int column) const { return columns.contains(column); }

    /// Mark all rows, or those of the cells, to be measured again.
    void invalidate();
    void invalidate(const quor::ModelSelection& cells);

    /// Returns the text of a cell, broken into lines that fit the cell. Renderers draw these lines in place
    /// of the text.
    quor::String linesOf(const GridCellRenderInfo& info);

  private:
    using Clock = std::chrono::steady_clock;

    void onIdle(wxIdleEvent& event);
    void measureSome();
    void useHeights();
    void measureRow(wxDC& dc, int row, int lineHeight);

    AbstractGrid& grid;
    std::set<int> columns;
    std::vector<int> heights;
    std::vector<bool> measured;
    int firstUnmeasured = 0;
    Clock::time_point lastUse;    // the last time when the heights were applied
    wxPoint placedOrigin{-1, -1}; // the view's origin after the heights were applied
    int topRow = 0;
    int topOffset = 0;
    int measuredRow = -1; // the row that is being measured, or -1
};

/// Breaks a text into lines that fit the width, if possible at white space. If it needs more than
/// `maximumLines`, the last line ends in "...".
quor::String wrapText(const wxDC& dc, const quor::String& text, int width, int maximumLines);

} // namespace qwx
