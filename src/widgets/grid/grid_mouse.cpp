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

GridCell GridMouse::existingCell(wxPoint position) const {
    const GridCell cell = grid.hitTest(position);
    return {cell.row < grid.rowCount() ? cell.row : -1, cell.column < grid.columnCount() ? cell.column : -1};
}

GridCellHit GridMouse::hitFor(const wxMouseEvent& event) const {
    const wxPoint position = event.GetPosition() + grid.viewOriginPixels();
    const GridCell cell = grid.hitTest(position);
    return {std::min(std::max(cell.row, 0), grid.rowCount() - 1),
            std::min(std::max(cell.column, 0), grid.columnCount() - 1), position, &event};
}

void GridMouse::handle(wxMouseEvent& event) {
    if (event.Leaving()) {
        setHotCell({});
        grid.viewport().SetCursor(wxNullCursor);
        return;
    }
    const GridCellHit hit = hitFor(event);
    const GridCell cell = existingCell(hit.position);
    showToolTip(cell);
    setHotCell(cell);
    if (pressedCell != GridCell{hit.row, hit.column}) pressedCell.reset();

    const bool isOnGrip = resize && event.LeftDClick(); // two drags in quick succession
    if (event.ButtonDown() || isOnGrip) {
        press(hit);
    } else if (event.ButtonDClick()) {
        doubleClick(hit);
    } else if (event.LeftUp()) {
        letGo(hit);
    } else if (event.Moving() || event.Dragging()) {
        move(hit);
    }
}

void GridMouse::showToolTip(GridCell cell) {
    if (!showsToolTips || !cell.isValid()) return;
    const quor::String text = grid.cellToolTip(cell.row, cell.column);
    if (text == grid.viewport().GetToolTipText()) return;
    if (text.empty()) {
        grid.viewport().UnsetToolTip();
    } else {
        grid.viewport().SetToolTip(text);
    }
}

void GridMouse::setHotCell(GridCell cell) {
    if (cell == hot) return;
    const GridCell before = std::exchange(hot, cell);
    if (!tracksHotCell) return;
    grid.repaintHotCell(before);
    grid.repaintHotCell(cell);
}

void GridMouse::release() {
    if (grid.viewport().HasCapture()) grid.viewport().ReleaseMouse();
}

std::optional<GridMouse::Resize> GridMouse::gripAt(wxPoint position) const {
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

void GridMouse::move(const GridCellHit& hit) {
    if (grid.viewport().HasCapture() && hit.event->Dragging()) return drag(hit);
    release();
    resize = gripAt(hit.position);
    const auto cursor = !resize                              ? wxCURSOR_DEFAULT
                        : resize->axis == &grid.columnAxis() ? wxCURSOR_SIZEWE
                                                             : wxCURSOR_SIZENS;
    grid.viewport().SetCursor(cursor);
}

void GridMouse::press(const GridCellHit& hit) {
    const quor::Guard guard(&grid);
    grid.viewport().SetFocus();
    if (!guard.isAlive()) return;
    if (hit.event->Button(wxMOUSE_BTN_LEFT)) {
        if (!grid.viewport().HasCapture()) grid.viewport().CaptureMouse();
        resize = gripAt(hit.position); // a busy program may have heard of no move to this place
        if (resize) {
            resize->startPosition = along(*resize, hit.position);
            resize->startSize = resize->axis->itemSize(resize->index);
            return;
        }
        isSelecting = true;
        pressedCell = GridCell{hit.row, hit.column};
    }
    const bool isInside = wxRect(grid.viewport().GetClientSize()).Contains(hit.event->GetPosition());
    if (hit.event->RightDown() && !isInside) return;
    grid.cellMouseDown.emit(hit);
    if (guard.isAlive()) grid.onCellMouseDown(hit);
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
    if (std::exchange(pressedCell, {})) grid.onCellClick(hit);
}

void GridMouse::stopDragging() {
    isSelecting = false;
    autoScroller.stop();
    dragEvent.reset();
}

void GridMouse::captureLost() {
    grid.viewport().SetCursor(wxNullCursor);
    resize.reset();
    pressedCell.reset();
    stopDragging();
}

void GridMouse::drag(const GridCellHit& hit) {
    if (resize) {
        resizeTo(hit.position);
    } else if (isSelecting && autoScrolls) {
        dragWithAutoScroll(hit);
    } else if (isSelecting) {
        dragTo({hit.row, hit.column}, hit.position, *hit.event);
    }
}

void GridMouse::resizeTo(wxPoint position) {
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

void GridMouse::dragTo(GridCell cell, wxPoint position, const wxMouseEvent& event) {
    const quor::Guard guard(&grid);
    grid.onCellDrag({cell.row, cell.column, position, &event});
    if (guard.isAlive()) grid.ensureVisible(cell.row, cell.column);
}

void GridMouse::dragWithAutoScroll(const GridCellHit& hit) {
    const wxPoint mouse = hit.event->GetPosition();
    const wxRect view(grid.viewport().GetClientSize());
    if (!autoScroller.isRunning()) dragCell = {hit.row, hit.column};
    dragEvent = std::make_unique<wxMouseEvent>(*hit.event);
    const quor::Guard guard(&grid);
    autoScroller.start(view, mouse);
    if (!guard.isAlive()) return;

    // Where the mouse is outside of the view, the scroller decides how far the selection reaches.
    const bool isInsideX = mouse.x >= 0 && mouse.x < view.width;
    const bool isInsideY = mouse.y >= 0 && mouse.y < view.height;
    if (isInsideX) dragCell.column = hit.column;
    if (isInsideY) dragCell.row = hit.row;
    if (isInsideX || isInsideY) dragTo(dragCell, hit.position, *hit.event);
}

void GridMouse::scrollStep(wxOrientation orientation, int direction) {
    if (!dragEvent) return;
    int& moved = orientation == wxHORIZONTAL ? dragCell.column : dragCell.row;
    const int count = orientation == wxHORIZONTAL ? grid.columnCount() : grid.rowCount();
    moved = std::max(std::min(moved + direction, count - 1), 0);
    const wxMouseEvent event(*dragEvent);
    dragTo(dragCell, event.GetPosition() + grid.viewOriginPixels(), event);
}

} // namespace qwx
