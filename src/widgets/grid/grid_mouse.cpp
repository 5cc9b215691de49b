/*
 * Turns mouse events into clicks, selections by dragging, resizing, cursors, tool tips and the hot
 * cell. `handle` sorts the events: a press records the cell and captures the mouse, moves with the
 * capture become drags, and letting go ends them. Moves without a drag look for a line to resize,
 * so `resize` is usually set before the button goes down. Handlers of the grid may destroy it, and
 * this object's state with it, so code that goes on after calling one first checks a
 * `quor::Guard`.
 */
#include "widgets/grid/grid_mouse.h"

#include <algorithm>
#include <cmath>

#include "widgets/grid/abstract_grid.h"
#include "widgets/windows/panel.h"

namespace qwx {

namespace {
constexpr int edgeMargin = 1;
}

GridMouse::GridMouse(AbstractGrid& grid)
    : grid(grid),
      autoScroller([this](wxOrientation orientation, int direction) { scrollStep(orientation, direction); },
                   edgeMargin) {}

// Converts from the viewport to the content. With the view scrolled down by 200 pixels, a mouse at
// y = 10 is at 210.
wxPoint GridMouse::contentPosition(const wxMouseEvent& event) const {
    return event.GetPosition() + grid.viewOriginPixels();
}

// Positions after the last row or column give -1. With 5 rows, a hit on row 5 becomes -1 here, but
// 4 in `nearestCell`.
GridCell GridMouse::existingCell(wxPoint position) const {
    const GridCell cell = grid.hitTest(position);
    return {cell.row < grid.rowCount() ? cell.row : -1, cell.column < grid.columnCount() ? cell.column : -1};
}

GridCell GridMouse::nearestCell(wxPoint position) const {
    const GridCell cell = grid.hitTest(position);
    // The upper limit must be applied last: in a grid without rows it is -1, which makes the cell
    // invalid instead of naming a row 0 that doesn't exist.
    return {std::min(std::max(cell.row, 0), grid.rowCount() - 1),
            std::min(std::max(cell.column, 0), grid.columnCount() - 1)};
}

GridMouse::Press GridMouse::pressFor(const wxMouseEvent& event) const {
    const wxPoint position = contentPosition(event);
    const GridCell cell = nearestCell(position);
    const wxPoint start = grid.cellStart(cell);
    const wxPoint corner = start - grid.viewOriginPixels();
    // The qualified call bypasses overrides of `cellRect`, which may return less than the whole
    // cell.
    const wxRect area(corner, grid.AbstractGrid::cellRect(cell.row, cell.column).GetSize());
    // The rows are tested again with `hitTest`, because `nearestCell` has already moved a position
    // below the rows to the last row.
    return {TrackedCell(grid, cell), start, corner, area, grid.hitTest(position).row >= grid.rowCount(),
            event.LeftDown()};
}

/// Scrolls so that the pressed cell stays under the mouse. The press may have ended an edit, and so sorted
/// the rows.
void GridMouse::keepUnderMouse(const Press& press) {
    const GridCell cell = press.cell.cell();
    if (!cell.isValid()) return;
    const wxPoint start = grid.cellStart(cell);
    if (start == press.start && grid.isCellVisible(cell.row, cell.column)) return;
    // Restores the old distance from the top of the view. If the cell was pressed 40 pixels below
    // the top and now starts at 500, the view scrolls to 460. A start at 20 would give -20, so the
    // limit is 0.
    grid.scrollToPixels({grid.viewOriginPixels().x, std::max(start.y - press.corner.y, 0)});
}

// Either test is enough: the mouse is still where the cell was when it was pressed, or it is over
// the place where the cell is now.
bool GridMouse::isOnPressed(const wxMouseEvent& event) const {
    return pressed && (pressed->area.Contains(event.GetPosition()) ||
                       pressed->cell.cell() == nearestCell(contentPosition(event)));
}

GridCellHit GridMouse::hitOn(const Press& press, const wxMouseEvent& event) const {
    GridCellHit hit(grid, press.cell, event.GetPosition() - press.corner, event);
    hit.isBelowRows = press.isBelowRows;
    return hit;
}

GridCellHit GridMouse::hitFor(const wxMouseEvent& event) const {
    return hitOn(isOnPressed(event) ? *pressed : pressFor(event), event);
}

void GridMouse::handle(wxMouseEvent& event) {
    if (event.Leaving()) {
        setHotCell({});
        grid.viewport().SetCursor(wxNullCursor);
        return;
    }
    const GridCell cell = existingCell(contentPosition(event));
    showToolTip(cell);
    setHotCell(cell);
    // Once the mouse has left the pressed cell, letting go is no click, even if the mouse has come
    // back in between.
    if (!isOnPressed(event)) forgetPress();

    const bool isOnGrip = resize && event.LeftDClick(); // the user drags twice in quick succession
    if (event.ButtonDown() || isOnGrip) {
        press(event);
    } else if (event.ButtonDClick()) {
        doubleClick(hitFor(event));
    } else if (event.LeftUp()) {
        letGo(hitFor(event));
    } else if (event.Moving() || event.Dragging()) {
        move(event);
    }
}

void GridMouse::showToolTip(GridCell cell) {
    if (!showsToolTips || !cell.isValid()) return;
    const quor::String text = grid.cellToolTip(cell.row, cell.column);
    // Moves within a cell mostly give the same text, so the tip is only set when it differs.
    if (text == grid.viewport().GetToolTipText()) return;
    if (text.empty()) {
        grid.viewport().UnsetToolTip();
    } else {
        grid.viewport().SetToolTip(text);
    }
}

void GridMouse::setHotCell(GridCell cell) {
    if (cell == hot) return;
    // The cell is stored even if highlighting is off, so that `hotCell` stays correct. Only the
    // repainting is skipped.
    const GridCell before = std::exchange(hot, cell);
    if (!tracksHotCell) return;
    grid.repaintHotCell(before);
    grid.repaintHotCell(cell);
}

void GridMouse::release() {
    // wxWidgets asserts if a window without the capture releases it.
    if (grid.viewport().HasCapture()) grid.viewport().ReleaseMouse();
}

std::optional<GridMouse::Resize> GridMouse::gripAt(wxPoint position) const {
    // Columns come first, so they win where two lines cross. If that column can't be resized, the
    // row still gets its chance.
    const std::pair<GridAxis*, int> places[]{{&grid.columnAxis(), position.x}, {&grid.rowAxis(), position.y}};
    for (const auto& [axis, place] : places) {
        const auto index = axis->gripAt(place);
        if (index && axis->isItemResizable(*index)) return Resize{axis, *index};
    }
    return {};
}

int GridMouse::along(const Resize& resize, wxPoint position) const {
    return resize.axis == &grid.columnAxis() ? position.x : position.y;
}

void GridMouse::move(const wxMouseEvent& event) {
    if (grid.viewport().HasCapture() && event.Dragging()) return drag(hitFor(event));
    // A capture that is left over without a drag means that the release of the button was missed.
    release();
    resize = gripAt(contentPosition(event));
    const auto cursor = !resize                              ? wxCURSOR_DEFAULT
                        : resize->axis == &grid.columnAxis() ? wxCURSOR_SIZEWE
                                                             : wxCURSOR_SIZENS;
    grid.viewport().SetCursor(cursor);
}

void GridMouse::press(const wxMouseEvent& event) {
    const Press current = pressFor(event); // first, as the change of focus may end an edit, which moves rows
    pressed = current;
    const quor::Guard guard(&grid);
    grid.viewport().SetFocus();
    if (!guard.isAlive()) return;
    // `Button` is also true for a double click, which `handle` sends here when it hits a grip.
    // `LeftDown` would miss it.
    if (event.Button(wxMOUSE_BTN_LEFT)) {
        if (!grid.viewport().HasCapture()) grid.viewport().CaptureMouse();
        const wxPoint position = contentPosition(event);
        resize = gripAt(position); // checked again, as a busy program may have missed the last move
        if (resize) {
            resize->startPosition = along(*resize, position);
            resize->startSize = resize->axis->itemSize(resize->index);
            // A press on a grip isn't meant for a cell, so no cell handler runs and letting go
            // won't click.
            return forgetPress();
        }
        isSelecting = true;
    }
    const bool isInside = wxRect(grid.viewport().GetClientSize()).Contains(event.GetPosition());
    if (event.RightDown() && !isInside) return;
    const GridCellHit hit = hitOn(current, event);
    grid.cellMouseDown.emit(hit);
    if (!guard.isAlive()) return;
    grid.onCellMouseDown(hit);
    // Comes last, as the handlers may move rows too. It uses the local copy because `pressed` may
    // have been forgotten meanwhile.
    if (guard.isAlive()) keepUnderMouse(current);
}

void GridMouse::doubleClick(const GridCellHit& hit) {
    isSelecting = false;
    release();
    const quor::Guard guard(&grid);
    grid.cellDoubleClicked.emit(hit);
    if (guard.isAlive()) grid.onCellDoubleClick(hit);
}

void GridMouse::letGo(const GridCellHit& hit) {
    release();
    stopDragging();
    // The press itself is kept, so that a double click that follows still finds the same cell.
    // Clearing `mayClick` stops the second release from counting as another click.
    if (pressed && std::exchange(pressed->mayClick, false)) grid.onCellClick(hit);
}

void GridMouse::stopDragging() {
    isSelecting = false;
    autoScroller.stop();
    dragEvent.reset();
}

// The capture is already gone, so it isn't released here.
void GridMouse::captureLost() {
    grid.viewport().SetCursor(wxNullCursor);
    resize.reset();
    forgetPress();
    stopDragging();
}

void GridMouse::drag(const GridCellHit& hit) {
    if (resize) {
        resizeTo(contentPosition(*hit.event));
    } else if (isSelecting && autoScrolls) {
        dragWithAutoScroll(hit);
    } else if (isSelecting) {
        dragTo(hit);
    }
}

void GridMouse::resizeTo(wxPoint position) {
    // Measures from the start of the drag, so errors don't add up over many moves. With a start
    // size of 80 and a start position of 200, a mouse at 230 gives 110. At 100 it gives -20, which
    // is raised to the minimum of at least 1.
    const double size = resize->startSize + along(*resize, position) - resize->startPosition;
    const double minimum = std::max(std::floor(resize->axis->minimumItemSize()), 1.0);
    resize->axis->resizeItem(resize->index, std::max(size, minimum));
    const quor::Guard guard(&grid);
    if (resize->axis == &grid.columnAxis()) {
        grid.onColumnResize(resize->index);
    } else {
        grid.onRowResize(resize->index);
    }
    if (!guard.isAlive()) return;
    grid.updateLayout();
    grid.Update();
}

void GridMouse::dragTo(const GridCellHit& hit) {
    const quor::Guard guard(&grid);
    grid.onCellDrag(hit);
    if (!guard.isAlive()) return;
    const GridCell cell = hit.cell();
    if (cell.isValid()) grid.ensureVisible(cell.row, cell.column);
}

void GridMouse::dragWithAutoScroll(const GridCellHit& hit) {
    const wxPoint mouse = hit.event->GetPosition();
    const wxRect view(grid.viewport().GetClientSize());
    // While the scroller runs, `dragCell` holds how far it has come, which the cell of the hit
    // must not overwrite.
    if (!autoScroller.isRunning()) dragCell = hit.cell();
    dragEvent = std::make_unique<wxMouseEvent>(*hit.event);
    const quor::Guard guard(&grid);
    autoScroller.start(view, mouse);
    if (!guard.isAlive()) return;

    // If the mouse is outside of the view, the scroller extends the selection in that direction.
    const bool isInsideX = mouse.x >= 0 && mouse.x < view.width;
    const bool isInsideY = mouse.y >= 0 && mouse.y < view.height;
    // Each direction is handled on its own. If the mouse is below the view, the column follows the
    // mouse, while the row changes only through `scrollStep`.
    if (isInsideX) dragCell.column = hit.column();
    if (isInsideY) dragCell.row = hit.row();
    if (isInsideX || isInsideY) dragTo(hitOn(dragCell, *hit.event));
}

void GridMouse::scrollStep(wxOrientation orientation, int direction) {
    if (!dragEvent) return;
    int& moved = orientation == wxHORIZONTAL ? dragCell.column : dragCell.row;
    const int count = orientation == wxHORIZONTAL ? grid.columnCount() : grid.rowCount();
    moved = std::max(std::min(moved + direction, count - 1), 0);
    // A copy, because the hit points to the event and a handler may call `stopDragging`, which
    // deletes `dragEvent`.
    const wxMouseEvent event(*dragEvent);
    dragTo(hitOn(dragCell, event));
}

GridCellHit GridMouse::hitOn(GridCell cell, const wxMouseEvent& event) const {
    return {grid, TrackedCell(grid, cell), contentPosition(event) - grid.cellStart(cell), event};
}

} // namespace qwx
