#pragma once

#include <memory>
#include <optional>

#include <wx/event.h>

#include "widgets/grid/auto_scroller.h"
#include "widgets/grid/grid_cell.h"

namespace qwx {

class AbstractGrid;
class GridAxis;

/// Handles the mouse in a grid: clicks, drags over cells, tool tips, the highlight of the cell under the
/// mouse, and resizing of rows and columns.
class GridMouse {
  public:
    explicit GridMouse(AbstractGrid& grid);

    bool showsToolTips = true;
    /// True if the cell under the mouse has another colour.
    bool tracksHotCell = false;
    /// True if a drag beyond the edges keeps scrolling.
    bool autoScrolls = false;

    /// The cell under the mouse. Its row or column is -1 if there is none.
    GridCell hotCell() const { return hot; }

    /// May destroy the grid.
    void handle(wxMouseEvent& event);
    void captureLost();
    void stopDragging();
    /// Forgets the pressed cell. Call when something else has come under the mouse.
    void forgetPress() { pressed.reset(); }
    void release();

  private:
    /// A row or a column that the user resizes.
    struct Resize {
        GridAxis* axis;
        int index;
        int startPosition = 0;
        double startSize = 0;
    };

    /// The pressed cell. Until the mouse leaves its area, clicks are meant for this cell, even if the press
    /// has ended an edit and so sorted the rows.
    struct Press {
        TrackedCell cell;
        wxPoint start;  // the corner of the cell in the content
        wxPoint corner; // the corner of the cell in the viewport, like `area`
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
    std::optional<Resize> resize; // also set while the mouse is over a line that can be dragged
    std::optional<Press> pressed;
    bool isSelecting = false;
    AutoScroller autoScroller;
    GridCell dragCell;
    std::unique_ptr<wxMouseEvent> dragEvent; // the last drag event, which the scroller uses again
};

} // namespace qwx
