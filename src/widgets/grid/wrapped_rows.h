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

/// The rows of a grid that are as high as their texts need, because some columns break long texts into lines.
/// What the user sees is measured first, the other rows bit by bit while the program has nothing else to do.
class WrappedRows {
  public:
    static constexpr int maximumLines = 6;

    explicit WrappedRows(AbstractGrid& grid) : grid(grid) {}

    void wrapColumn(int column);
    bool isWrapped(int column) const { return columns.contains(column); }

    /// All rows, or those of the cells, may need another height.
    void invalidate();
    void invalidate(const quor::ModelSelection& cells);

    /// The text of a cell in lines that fit its content. Renderers draw it in place of the text.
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
    Clock::time_point lastUse;    // of the heights
    wxPoint placedOrigin{-1, -1}; // of the view, after the heights were used last
    int topRow = 0;
    int topOffset = 0;
    int measuredRow = -1; // while a row is being measured
};

/// Breaks a text into lines that fit the width, at white space where there is some. A text that needs more
/// lines ends in "...".
quor::String wrapText(const wxDC& dc, const quor::String& text, int width, int maximumLines);

} // namespace qwx
