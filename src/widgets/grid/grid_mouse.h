#pragma once

#include <memory>
#include <optional>

#include <wx/event.h>

#include "widgets/grid/auto_scroller.h"
#include "widgets/grid/grid_cell.h"

namespace qwx {

class AbstractGrid;
class GridAxis;

/// What the mouse does in a grid: it clicks and drags over cells, shows their tool tips, lights up the one
/// that it is on, and makes rows and columns larger by the lines between them.
class GridMouse {
  public:
    explicit GridMouse(AbstractGrid& grid);

    bool showsToolTips = true;
    /// Whether the cell under the mouse is painted in another colour.
    bool tracksHotCell = false;
    /// Whether a drag beyond the edges scrolls on by itself.
    bool autoScrolls = false;

    /// -1 for a row or column that isn't there.
    GridCell hotCell() const { return hot; }

    /// Afterwards the grid may be gone.
    void handle(wxMouseEvent& event);
    void captureLost();
    /// Forgets the press that may become a click or a drag.
    void stopDragging();
    void release();

  private:
    /// A row or a column that the user makes larger or smaller.
    struct Resize {
        GridAxis* axis;
        int index;
        int startPosition = 0;
        double startSize = 0;
    };

    GridCellHit hitFor(const wxMouseEvent& event) const;
    GridCell existingCell(wxPoint position) const;
    std::optional<Resize> gripAt(wxPoint position) const;
    int along(const Resize& resize, wxPoint position) const;

    void press(const GridCellHit& hit);
    void doubleClick(const GridCellHit& hit);
    void letGo(const GridCellHit& hit);
    void move(const GridCellHit& hit);
    void drag(const GridCellHit& hit);
    void dragWithAutoScroll(const GridCellHit& hit);
    void dragTo(GridCell cell, wxPoint position, const wxMouseEvent& event);
    void scrollStep(wxOrientation orientation, int direction);
    void resizeTo(wxPoint position);
    void showToolTip(GridCell cell);
    void setHotCell(GridCell cell);

    AbstractGrid& grid;
    GridCell hot;
    std::optional<Resize> resize; // also while the mouse is only over a grip
    std::optional<GridCell> pressedCell;
    bool isSelecting = false;
    AutoScroller autoScroller;
    GridCell dragCell;
    std::unique_ptr<wxMouseEvent> dragEvent; // the last one, for the steps that the scroller takes
};

} // namespace qwx
