/*
 * Paints a grid through a picture of its visible part, which is kept between paints. `painted` is
 * the area of the content that the picture shows, and `changedCells` are the cells in need of
 * repainting. An update moves what is still visible, repaints the changed cells in it, and then
 * fills the areas that have come into view. The overlay isn't part of the picture but is drawn on
 * the target each time.
 */
#include "widgets/grid/grid_painter.h"

#include <algorithm>
#include <utility>

#include <wx/dcmemory.h>
#include <wx/region.h>
#include <wx/window.h>

#include "widgets/grid/abstract_grid.h"

namespace qwx {

// With nothing counted as painted, the next update treats the whole view as uncovered and draws it
// afresh.
void GridPainter::invalidate() {
    painted = {};
}

void GridPainter::invalidate(const quor::ModelSelection& cells) {
    for (const auto& cell : cells) changedCells.add(cell);
}

void GridPainter::paint(wxDC& target) {
    const wxRect view(viewport.GetClientSize());
    if (view.IsEmpty()) return; // copying an empty area fails, and then the whole window isn't drawn
    // During a batch update the old picture is shown again, and changes wait for the next paint
    // after it. If there is no picture yet, nothing is drawn.
    if (!grid.isBatchUpdating()) updatePicture();
    if (!picture.bitmap().IsOk()) return;
    wxMemoryDC source(picture.bitmap());
    target.Blit(view.GetPosition(), view.GetSize(), &source, {0, 0});
    const wxPoint origin = grid.viewOriginPixels();
    // Set only after the copy, which uses viewport coordinates, whereas the overlay is drawn in
    // those of the content.
    target.SetDeviceOrigin(-origin.x, -origin.y);
    grid.drawOverlay(target);
}

void GridPainter::updatePicture() {
    const wxRect view(grid.viewOriginPixels(), viewport.GetClientSize());
    if (view.IsEmpty()) return;
    keepVisiblePart(view);

    wxMemoryDC dc(picture.bitmap());
    dc.SetFont(viewport.GetFont());
    // Lets cells be drawn at their content positions. With the view at y = 200, a cell at 210
    // lands at 10 in the picture.
    dc.SetDeviceOrigin(-view.x, -view.y);
    // Here `painted` is only the part that was kept. Changed cells outside of it are drawn with
    // the uncovered areas below.
    paintChangedCells(dc, painted);
    wxRegion uncovered(view);
    if (!painted.IsEmpty()) uncovered.Subtract(painted);
    for (wxRegionIterator part(uncovered); part; ++part) paintArea(dc, part.GetRect());
    painted = view;
}

/// Moves the part that stays visible to its new place in the picture.
void GridPainter::keepVisiblePart(const wxRect& view) {
    // A picture made for another scale factor, as after a move to a different screen, is dropped
    // completely.
    const bool isSharp =
        picture.bitmap().IsOk() && picture.bitmap().GetScaleFactor() == viewport.GetContentScaleFactor();
    const wxSize size = isSharp ? wxSize(picture.bitmap().GetLogicalSize()) : wxSize();
    // The const overload of `Intersect` returns a new rectangle. The other one would change
    // `painted`, whose old position is needed in the next line.
    const wxRect kept = isSharp ? std::as_const(painted).Intersect(view) : wxRect();
    const wxPoint oldPlace = kept.GetPosition() - painted.GetPosition();
    // If the picture began at y = 0 and the view now begins at 30, the kept part is copied from 30
    // to 0.
    const wxPoint newPlace = kept.GetPosition() - view.GetPosition();
    if (size.x < view.width || size.y < view.height) {
        BackBuffer larger(&viewport);
        // The picture never shrinks in either direction while the scale stays the same. One of 300
        // by 200 becomes 300 by 240 for a view of 250 by 240.
        larger.resize({std::max(size.x, view.width), std::max(size.y, view.height)});
        if (!kept.IsEmpty()) {
            wxMemoryDC source(picture.bitmap());
            wxMemoryDC(larger.bitmap()).Blit(newPlace, kept.GetSize(), &source, oldPlace);
        }
        picture = larger;
    } else if (!kept.IsEmpty() && newPlace != oldPlace) {
        wxMemoryDC dc(picture.bitmap());
        dc.Blit(newPlace, kept.GetSize(), &dc, oldPlace);
    }
    painted = kept;
}

template <class Paint>
void GridPainter::forEachCellIn(const wxRect& area, Paint paint) {
    const auto& rows = grid.rowAxis();
    const auto& columns = grid.columnAxis();
    const int firstRow = std::max(rows.indexAt(area.GetTop()), 0);
    const int firstColumn = std::max(columns.indexAt(area.GetLeft()), 0);
    GridCell last;
    for (int row = firstRow; row < rows.count() && rows.itemStart(row) <= area.GetBottom(); ++row) {
        for (int column = firstColumn;
             column < columns.count() && columns.itemStart(column) <= area.GetRight(); ++column) {
            // At its edges, the area may show cells that begin outside of it.
            const GridCell cell = grid.coveringCell({row, column});
            const bool isElsewhere = cell != GridCell{row, column};
            // A cell that covers several places is normally painted from its own place. If that
            // lies before the area, it is met only at the first row or column. For a cell over
            // columns 2 to 4 and an area from column 3, column 3 paints it and column 4 is skipped
            // through `last`.
            if (cell == last || (isElsewhere && row != firstRow && column != firstColumn)) continue;
            last = cell;
            paint(cell.row, cell.column);
        }
    }
}

void GridPainter::paintChangedCells(wxDC& dc, const wxRect& area) {
    if (!changedCells.isEmpty() && !area.IsEmpty()) {
        forEachCellIn(area, [&](int row, int column) {
            if (changedCells.contains(grid.indexOf(row, column))) paintCell(dc, row, column);
        });
    }
    // Also cleared if nothing was kept, because the whole view is then painted anyway.
    changedCells.clear();
}

void GridPainter::paintArea(wxDC& dc, const wxRect& area) {
    // Cells at the edge may reach beyond the area, and the clipper protects what is already
    // painted there.
    const wxDCClipper clipper(dc, area);
    dc.SetPen(*wxTRANSPARENT_PEN);
    dc.SetBrush(wxBrush(grid.look.backgroundColour()));
    dc.DrawRectangle(area);
    if (grid.rowCount() == 0 || grid.columnCount() == 0) return;
    paintGridLines(dc, area);
    forEachCellIn(area, [&](int row, int column) { paintCell(dc, row, column); });
}

void GridPainter::paintGridLines(wxDC& dc, const wxRect& area) {
    const auto& rows = grid.rowAxis();
    const auto& columns = grid.columnAxis();
    // The lines end with the last row and column and don't continue into the empty space.
    const wxRect lined = area.Intersect({0, 0, columns.totalLength(), rows.totalLength()});
    dc.SetBrush(wxBrush(grid.look.gridLineColour()));
    const int columnLine = columns.resizeMargin();
    for (int column = columns.indexAt(lined.x); columnLine > 0 && column < columns.count(); ++column) {
        if (columns.itemStart(column) > lined.GetRight()) break;
        // The line takes up the last pixels of its column. For a column from 0 to 100 and a
        // thickness of 1, it is at 99.
        dc.DrawRectangle(columns.itemStart(column + 1) - columnLine, lined.y, columnLine, lined.height);
    }
    const int rowLine = rows.resizeMargin();
    for (int row = rows.indexAt(lined.y); rowLine > 0 && row < rows.count(); ++row) {
        if (rows.itemStart(row) > lined.GetBottom()) break;
        dc.DrawRectangle(lined.x, rows.itemStart(row + 1) - rowLine, lined.width, rowLine);
    }
}

void GridPainter::paintCell(wxDC& dc, int row, int column) {
    // The whole cell. Derived classes may return a smaller `cellRect`.
    const wxRect area = grid.AbstractGrid::cellRect(row, column);
    if (area.IsEmpty()) return;
    // Keeps `drawCell` from drawing over the neighbours, for example with a text that is too long.
    const wxDCClipper clipper(dc, area);
    GridCellRenderInfo info(grid, dc, row, column, area, grid.cellState(row, column));
    grid.drawCell(info);
}

} // namespace qwx
