#pragma once

#include <array>

#include <wx/gdicmn.h>

#include "framework/models/model_selection.h"
#include "widgets/graphics/canvas.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/grid/cell_state.h"

class wxDC;
class wxWindow;

namespace qwx {

class AbstractGrid;

struct GridCellColours {
    wxColour background;
    wxColour text;
};

/// How the selection looks.
enum class SelectionLook { Full, Dimmed, Hidden };

/// The colours of a grid. All follow the theme, and the user's choice where others are assigned.
struct GridColours {
    GridColours();

    SmartColour background{wxSYS_COLOUR_WINDOW};
    SmartColour text{wxSYS_COLOUR_WINDOWTEXT};
    SmartColour selection{wxSYS_COLOUR_HIGHLIGHT};
    SmartColour selectionText{wxSYS_COLOUR_HIGHLIGHTTEXT};
    // Of a disabled grid.
    SmartColour inactiveBackground{wxSYS_COLOUR_BTNFACE};
    SmartColour inactiveText{wxSYS_COLOUR_GRAYTEXT};
    // These lie between others.
    SmartColour gridLines;
    SmartColour alternateRow;
    SmartColour inactiveSelection;
    SmartColour inactiveSelectionText;

    GridCellColours ofCell(CellStates state, bool isAlternateRow, SelectionLook look) const;
    GridCellColours ofInactiveCell(CellStates state, SelectionLook look) const;

    std::array<SmartColour*, 10> all();
};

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
