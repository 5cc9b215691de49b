/*
 * Breaks the texts of wrapped columns into lines and gives each row the height that its lines
 * need. Invalidating clears the marks of rows and wakes the idle handler, which measures for a
 * short slice at a time and asks for more until no row is left. To measure a row, its wrapped
 * cells are drawn into a scratch bitmap, and the drawing calls back `linesOf`, which raises the
 * row's height. The heights reach the grid in batches, with the scroll position corrected.
 */
#include "widgets/grid/wrapped_rows.h"

#include <algorithm>

#include <wx/app.h>
#include <wx/dcmemory.h>

#include "framework/base/characters.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/windows/panel.h"

namespace qwx {

namespace {

constexpr auto sliceDuration = std::chrono::milliseconds(10);
constexpr auto useInterval = std::chrono::milliseconds(300);
const char* const ellipsis = "...";

/// Returns the end of the longest part that begins at `start` and fits the width. It has at least one
/// character.
std::size_t fittingEnd(const wxArrayInt& extents, std::size_t start, int width) {
    // `extents` holds running widths from the start of the paragraph, so the width before `start`
    // is added to the limit. With extents 5, 10, 15, 20, `start` 1 and width 10, the limit is 15
    // and the end is 3: characters 1 and 2 fit.
    const int before = start == 0 ? 0 : extents[start - 1];
    const auto end = std::upper_bound(extents.begin() + start, extents.end(), width + before);
    return std::max<std::size_t>(end - extents.begin(), start + 1);
}

std::vector<quor::String> linesOfParagraph(const wxDC& dc, const quor::String& text, int width,
                                           std::size_t limit) {
    wxArrayInt extents;
    dc.GetPartialTextExtents(text, extents);
    const auto characters = text.view();
    std::vector<quor::String> lines;
    std::size_t start = 0;
    // Runs at least once, so that an empty paragraph still gives an empty line.
    do {
        std::size_t end = text.empty() ? 0 : fittingEnd(extents, start, width);
        if (end < text.length()) {
            // Goes back to the last white space. If "ab cd" fits up to `end` 4, `space` stops at
            // 2, the line is "ab", and the next one starts at 3, behind the space. A word longer
            // than the line is cut at `end`.
            std::size_t space = end;
            while (space > start && !quor::isSpace(characters[space])) --space;
            if (space > start) end = space;
        }
        lines.push_back(quor::String(characters.substr(start, end - start)));
        start = end;
        while (start < text.length() && quor::isSpace(characters[start])) ++start;
    } while (start < text.length() && lines.size() < limit);
    return lines;
}

quor::String shortened(const wxDC& dc, quor::String line, int width) {
    // May be negative in a very narrow cell. Then the whole line goes and only the ellipsis is
    // left.
    const int room = width - dc.GetTextExtent(quor::String(ellipsis)).x;
    while (!line.empty() && dc.GetTextExtent(line).x > room) line.RemoveLast();
    return line + ellipsis;
}

} // namespace

quor::String wrapText(const wxDC& dc, const quor::String& text, int width, int maximumLines) {
    const std::size_t limit = maximumLines;
    std::vector<quor::String> lines;
    // `start` may equal the length, so that an empty text, or the end of "a\n", still gives a
    // last, empty line.
    for (std::size_t start = 0; start <= text.length() && lines.size() <= limit;) {
        const std::size_t end = std::min(text.find('\n', start), text.length());
        quor::String paragraph = text.substr(start, end - start);
        if (paragraph.EndsWith(quor::String("\r"))) paragraph.RemoveLast();
        // Asks for one line more than allowed, to see whether the text has to be cut.
        const auto more = linesOfParagraph(dc, paragraph, width, limit + 1 - lines.size());
        lines.insert(lines.end(), more.begin(), more.end());
        start = end + 1;
    }
    if (lines.size() > limit) {
        // Needs a limit of at least 1, as `back` has no line otherwise.
        lines.resize(limit);
        lines.back() = shortened(dc, lines.back(), width);
    }
    quor::String wrapped;
    for (const auto& line : lines) wrapped += &line == &lines.front() ? line : "\n" + line;
    return wrapped;
}

void WrappedRows::wrapColumn(int column) {
    if (columns.empty()) grid.Bind(wxEVT_IDLE, &WrappedRows::onIdle, this);
    columns.insert(column);
    invalidate();
}

void WrappedRows::invalidate() {
    if (columns.empty()) return;
    measured.assign(grid.rowCount(), false);
    firstUnmeasured = 0;
    wxWakeUpIdle();
}

void WrappedRows::invalidate(const quor::ModelSelection& cells) {
    if (columns.empty()) return;
    for (const auto& cell : cells) {
        // The grid has rows that `measured` doesn't know yet, so all are measured anew.
        if (cell.row() < 0 || cell.row() >= int(measured.size())) return invalidate();
        measured[cell.row()] = false;
        // Rows behind this one that are still marked as measured cost almost nothing, as
        // `measureRow` returns at once.
        firstUnmeasured = std::min(firstUnmeasured, cell.row());
    }
    wxWakeUpIdle();
}

void WrappedRows::onIdle(wxIdleEvent& event) {
    event.Skip();
    if (firstUnmeasured >= int(measured.size())) return;
    measureSome();
    event.RequestMore();
}

void WrappedRows::measureSome() {
    const int rowCount = int(measured.size());
    const int lineHeight = grid.cellRenderer().preferredHeight(grid.viewport());
    heights.resize(rowCount, lineHeight);
    wxBitmap scratch;
    scratch.CreateWithDIPSize({1, 1}, grid.GetContentScaleFactor(), 24);
    wxMemoryDC dc(scratch);
    dc.SetFont(grid.viewport().GetFont());

    bool isVisible = false;
    const auto [firstVisible, lastVisible] = grid.visibleRowRange();
    for (int row = std::max(firstVisible, 0); row <= std::min(lastVisible, rowCount - 1); ++row) {
        // Has to come before `measureRow`, which sets the mark.
        isVisible |= !measured[row];
        measureRow(dc, row, lineHeight);
    }
    const auto start = Clock::now();
    // Visible rows above are measured whatever time they take. Only this loop keeps to the slice.
    while (firstUnmeasured < rowCount && Clock::now() - start < sliceDuration) {
        measureRow(dc, firstUnmeasured++, lineHeight);
    }
    // Applies the heights only now and then, as that lays out the whole grid.
    if (!isVisible && firstUnmeasured < rowCount && start - lastUse < useInterval) return;
    lastUse = start;
    useHeights();
}

void WrappedRows::useHeights() {
    // The top row must stay in its place while rows above it get other heights. Its place is remembered, as
    // rounding errors would add up otherwise.
    GridAxis& rows = grid.rowAxis();
    // A different origin means that the view was scrolled since, so the top row is determined
    // anew. If the origin is 130 and the row starts at 120, the offset is 10. Once rows above have
    // grown by 40, the view goes to 170.
    if (const wxPoint origin = grid.viewOriginPixels(); origin != placedOrigin) {
        topRow = rows.indexAt(origin.y);
        topOffset = origin.y - rows.itemStart(topRow);
    }
    rows.setItemSizes(heights);
    const quor::Guard guard(&grid);
    grid.rowHeightsChanged();
    grid.scrollToPixels({grid.viewOriginPixels().x, rows.itemStart(topRow) + topOffset});
    // Reads the origin back, as the grid may not have scrolled to exactly the requested place.
    if (guard.isAlive()) placedOrigin = grid.viewOriginPixels();
}

void WrappedRows::measureRow(wxDC& dc, int row, int lineHeight) {
    if (measured[row]) return;
    measured[row] = true;
    // Starts from one line again, as `linesOf` only raises the height and the row could never
    // shrink otherwise.
    heights[row] = lineHeight;
    measuredRow = row;
    for (const int column : columns) {
        // The set is sorted, so all further columns are beyond the grid too.
        if (column >= grid.columnCount()) break;
        wxRect area = grid.cellRect(row, column);
        area.height = std::max(0, lineHeight - grid.rowAxis().resizeMargin());
        GridCellRenderInfo info(grid, dc, row, column, area, grid.cellState(row, column));
        grid.drawCell(info); // calls `linesOf`, which measures the row
    }
    measuredRow = -1;
}

quor::String WrappedRows::linesOf(const GridCellRenderInfo& info) {
    const wxDC& dc = *info.dc;
    const quor::String lines = wrapText(dc, info.text, std::max(1, info.content.width), maximumLines);
    // In ordinary drawing `measuredRow` is -1, and the heights stay as they are.
    if (info.row == measuredRow) {
        const int lineCount = lines.Freq('\n') + 1;
        const int textHeight = std::max(dc.GetMultiLineTextExtent(lines).y, dc.GetCharHeight() * lineCount);
        const int paddings = std::max(0, info.cell.height - info.content.height);
        // The tallest wrapped cell decides. Three lines of 16 pixels with paddings of 4 and a
        // margin of 1 need 53.
        heights[info.row] =
            std::max(heights[info.row], textHeight + paddings + grid.rowAxis().resizeMargin());
    }
    return lines;
}

} // namespace qwx
