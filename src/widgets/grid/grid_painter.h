#pragma once

#include <wx/gdicmn.h>

#include "framework/models/model_selection.h"
#include "widgets/graphics/canvas.h"

class wxDC;
class wxWindow;

namespace qwx {

class AbstractGrid;

/// Paints the cells of a grid and keeps their picture, so that a cell is only asked for when it has changed
/// or comes into view.
class GridPainter {
  public:
    /// The viewport is the window in which the cells are.
    GridPainter(AbstractGrid& grid, const wxWindow& viewport)
        : grid(grid), viewport(viewport), picture(&viewport) {}

    /// All that is seen, or only some cells, will be painted anew.
    void invalidate();
    void invalidate(const quor::ModelSelection& cells);

    void paint(wxDC& target);

  private:
    void updatePicture();
    void keepVisiblePart(const wxRect& view);
    void paintChangedCells(wxDC& dc, const wxRect& area);
    void paintArea(wxDC& dc, const wxRect& area);
    void paintGridLines(wxDC& dc, const wxRect& area);
    template <class Paint>
    void forEachCellIn(const wxRect& area, Paint paint);
    void paintCell(wxDC& dc, int row, int column);

    AbstractGrid& grid;
    const wxWindow& viewport;
    BackBuffer picture; // never smaller than before, so that resizing a window doesn't start from nothing
    wxRect painted;     // the part of the grid's content that the picture shows
    quor::ModelSelection changedCells;
};

} // namespace qwx
