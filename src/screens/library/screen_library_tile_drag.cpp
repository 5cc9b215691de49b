/*
 * Lets the user move pages by dragging the selected tiles onto another tile. A drag that begins in
 * the grid is handed to the drag handler, which calls back: dragStart collects the pages and draws
 * the picture, dragMove marks the tile under the pointer, dragDrop reports the move, and dragEnd
 * cleans up. `marked` passes the target from the last move to the drop. If `draggedPages` is
 * empty, the drag goes on, but accepts no target.
 */
#include "screens/library/screen_library_tile_drag.h"

#include <algorithm>

#include <wx/dcmemory.h>

#include "screens/library/screen_library_panel.h"
#include "widgets/dragging/drag_event_handler.h"
#include "widgets/dragging/drag_frame.h"
#include "widgets/grid/model_grid.h"

namespace {

/// Sets the cursor everywhere, as the pointer may be over any window of the program.
void showDragCursor(qwx::ModelGrid& grid, const wxCursor& cursor) {
    wxSetCursor(cursor);
    grid.viewport().SetCursor(cursor);
}

} // namespace

ScreenLibraryTileDrag::ScreenLibraryTileDrag(ScreenLibraryPanel& owner) : panel(owner) {
    panel.grid().dragStarted.connect(this, [this](const qwx::GridCellHit& hit) {
        const wxPoint position = panel.grid().viewport().ClientToScreen(hit.event->GetPosition());
        qwx::DragEventHandler::beginDrag(this, qwx::mouseButtonOf(*hit.event), position);
    });
}

ScreenLibraryTileDrag::~ScreenLibraryTileDrag() = default;

quor::ModelIndex ScreenLibraryTileDrag::tileAt(wxPoint position) const {
    const qwx::ModelGrid& grid = panel.grid();
    if (!grid.viewport().GetScreenRect().Contains(position)) return {};
    const qwx::GridCell cell =
        grid.hitTest(grid.viewport().ScreenToClient(position) + grid.viewOriginPixels());
    if (!cell.isValid() || cell.column >= grid.columnCount()) return {};
    const quor::ModelIndex index(cell.row, cell.column);
    // The grid's index is mapped to the root model, as the source counts its own rows.
    return panel.source().getItem(grid.model()->mapToRoot(index).row()) ? index : quor::ModelIndex();
}

wxBitmap ScreenLibraryTileDrag::pictureOfTile(const quor::ModelIndex& cell) const {
    qwx::ModelGrid& grid = panel.grid();
    // Only the size is taken over, so that the cell is drawn at the bitmap's origin and not at its
    // place in the grid.
    const wxRect area(grid.cellRect(cell.row(), cell.column()).GetSize());
    wxBitmap picture;
    picture.CreateWithDIPSize(area.GetSize(), grid.GetDPIScaleFactor());
    wxMemoryDC dc(picture);
    dc.SetFont(grid.GetFont());
    qwx::GridCellRenderInfo info(grid, dc, cell.row(), cell.column(), area, qwx::CellState::Selected);
    grid.cellRenderer().draw(info);
    // The bitmap must be released from the DC before it is used elsewhere.
    dc.SelectObject(wxNullBitmap);
    return picture;
}

void ScreenLibraryTileDrag::dragStart(const qwx::DragInfo& drag) {
    const quor::ModelIndex first = panel.grid().selection().first();
    // One predefined page in the selection is enough to prevent the whole move.
    const bool isMovable =
        first.isValid() && std::ranges::none_of(panel.selectedItems(), &ScreenLibraryItem::isPredefinedPage);
    draggedPages = isMovable ? panel.selectedPageIds() : std::vector<uint16_t>();
    if (!draggedPages.empty())
        frame = qwx::createImageDragFrame(&panel, qwx::Icon::fromFixedBitmap(pictureOfTile(first)));
    dragMove(drag);
}

void ScreenLibraryTileDrag::dragMove(const qwx::DragInfo& drag) {
    // Keeps the picture to the right of the pointer, so that it doesn't cover the target.
    if (frame) frame->follow(drag.position + wxPoint(16, 0));
    qwx::ModelGrid& grid = panel.grid();
    const quor::ModelIndex target = draggedPages.empty() ? quor::ModelIndex() : tileAt(drag.position);
    if (target.isValid()) {
        grid.ensureIndexVisible(target);
        grid.setDropMarker(quor::ModelDrop::Into, target);
    } else {
        grid.clearDropMarker();
    }
    marked = target;
    showDragCursor(grid, wxCursor(target.isValid() ? wxCURSOR_RIGHT_ARROW : wxCURSOR_NO_ENTRY));
}

bool ScreenLibraryTileDrag::dragDrop(bool cancelled, const qwx::DragInfo&) {
    const ScreenLibrarySource& source = panel.source();
    const int targetRow = panel.grid().model()->mapToRoot(marked).row();
    // The item is looked up again, as the source may have changed since the last move.
    if (cancelled || draggedPages.empty() || !source.getItem(targetRow)) return false;

    // The pages go to the far side of the target: from row 2 onto row 5 means after it, from row 5
    // onto row 2 before it. The first dragged page decides.
    const bool isDownwards = source.rowFromPageId(draggedPages.front()) < targetRow;
    bool isAccepted = true;
    panel.clearSelection();
    panel.pagesDropped.emit(isDownwards ? quor::ModelDrop::After : quor::ModelDrop::Before,
                            source.pageIdFromRow(targetRow), std::vector(draggedPages), isAccepted);
    return isAccepted;
}

void ScreenLibraryTileDrag::dragEnd(bool, const qwx::DragInfo&) {
    if (frame) frame->Destroy();
    // Without this, a later drag that has no pages would still move the destroyed frame.
    frame = nullptr;
    marked = {};
    panel.grid().clearDropMarker();
    showDragCursor(panel.grid(), wxNullCursor);
}
