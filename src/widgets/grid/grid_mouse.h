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
    void stopDragging();
    /// Forgets what was pressed, once something else is under the mouse.
    void forgetPress() { pressed.reset(); }
    void release();

  private:
    /// A row or a column that the user makes larger or smaller.
    struct Resize {
        GridAxis* axis;
        int index;
        int startPosition = 0;
        double startSize = 0;
    };

    /// What the mouse went down on. It stays under the mouse until that moves away, whatever has become of
    /// the rows: the press itself may have ended an edit that sorts them.
    struct Press {
        TrackedCell cell;
        wxPoint start;  // of the cell in the content
        wxPoint corner; // the same in the viewport, as the area
        wxRect area;
        bool isBelowRows;
        bool mayClick;
    };

    wxPoint contentPosition(const wxMouseEvent& event) const;
    GridCell nearestCell(wxPoint position) const;
    GridCell existingCell(wxPoint position) const;
    Press pressFor(const wxMouseEvent& event) const;
    void keepUnderMouse(const Press& press);
    bool isOnPressed(const wxMouseEvent& event) const;
    GridCellHit hitOn(const Press& press, const wxMouseEvent& event) const;
    GridCellHit hitFor(const wxMouseEvent& event) const;
    GridCellHit hitOn(GridCell cell, const wxMouseEvent& event) const;
    std::optional<Resize> gripAt(wxPoint position) const;
    int along(const Resize& resize, wxPoint position) const;

    void press(const wxMouseEvent& event);
    void doubleClick(const GridCellHit& hit);
    void letGo(const GridCellHit& hit);
    void move(const wxMouseEvent& event);
    void drag(const GridCellHit& hit);
    void dragWithAutoScroll(const GridCellHit& hit);
    void dragTo(const GridCellHit& hit);
    void scrollStep(wxOrientation orientation, int direction);
    void resizeTo(wxPoint position);
    void showToolTip(GridCell cell);
    void setHotCell(GridCell cell);

    AbstractGrid& grid;
    GridCell hot;
    std::optional<Resize> resize; // also while the mouse is only over a grip
    std::optional<Press> pressed;
    bool isSelecting = false;
    AutoScroller autoScroller;
    GridCell dragCell;
    std::unique_ptr<wxMouseEvent> dragEvent; // the last one, for the steps that the scroller takes
};

} // namespace qwx
