#pragma once

#include <wx/gdicmn.h>

#include "framework/models/model_selection.h"
#include "widgets/graphics/canvas.h"

class wxDC;
class wxWindow;

namespace qwx {

class AbstractGrid;

/// Paints the cells of a grid, and keeps them in a picture. Cells are only painted again when they change or
/// come into view.
class GridPainter {
  public:
    GridPainter(AbstractGrid& grid, const wxWindow& viewport)
        : grid(grid), viewport(viewport), picture(&viewport) {}

    /// Mark everything, or some cells, to be painted again.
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
    BackBuffer picture; // never shrinks, so that resizing a window needn't paint everything again
    wxRect painted;     // the part of the content that is in the picture
    quor::ModelSelection changedCells;
};

} // namespace qwx
