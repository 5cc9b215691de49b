/*
 * Turns a drag of selected rows into a move made by a model. The grid's dragStarted signal begins
 * the drag with this object as both source and handler. Each move works out the drop place again
 * and shows it by a marker and the pointer, and the release uses the place that the last move has
 * stored. Places are kept as indexes of the shown model, and are mapped to the root model for the
 * test and the drop if that model moves the rows.
 */
#include "widgets/grid/model_grid_drag_drop.h"

#include <utility>

#include <wx/cursor.h>
#include <wx/utils.h>

#include "widgets/dragging/drag_event_handler.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

using quor::ModelDrop;
using quor::ModelIndex;

namespace {

/// Changes the pointer, which may be over any window of the program.
void showCursor(AbstractModelGrid& grid, const wxCursor& cursor) {
    wxSetCursor(cursor);
    grid.viewport().SetCursor(cursor);
}

} // namespace

ModelGridDragDrop::ModelGridDragDrop(AbstractModelGrid& grid) : grid(grid) {
    grid.dragStarted.connect(this, [this](const GridCellHit& hit) {
        const wxPoint position = this->grid.viewport().ClientToScreen(hit.event->GetPosition());
        DragEventHandler::beginDrag(this, mouseButtonOf(*hit.event), position, this);
    });
}

quor::Model* ModelGridDragDrop::model() const {
    quor::Model* const shown = grid.model();
    return shown && usesRootModel ? shown->rootModel() : shown;
}

bool ModelGridDragDrop::isOverGrid(const DragInfo& drag) const {
    return isInside(wxFindWindowAtPoint(drag.position), &grid) && drag.source == this;
}

std::optional<ModelGridDragDrop::Drop> ModelGridDragDrop::dropAt(const wxPoint& position) const {
    const wxPoint place = grid.viewport().ScreenToClient(position) + grid.viewOriginPixels();
    const ModelIndex row = grid.indexOf(grid.hitTest(place).row, 0);
    if (!model() || !grid.model()->isValid(row)) return {};
    const wxRect area = grid.cellRect(row.row(), 0);
    // In a row 24 pixels high that starts at 0, third is 8, and the places 9 to 14 are the middle.
    // If the row can't take children there, or Into is refused, the halves decide instead: Before
    // up to 11, After from 12.
    const int third = area.height / 3;
    const bool isInMiddle = place.y > area.y + third && place.y < area.y + area.height - third - 1;
    const ModelIndex target = usesRootModel ? grid.model()->mapToRoot(row) : row;
    const auto isAccepted = [&](ModelDrop where) { return !accepts || accepts(where, target); };
    if (isInMiddle && model()->mayHaveChildren(target) && isAccepted(ModelDrop::Into))
        return Drop{ModelDrop::Into, row};
    const ModelDrop beside = place.y < area.y + area.height / 2 ? ModelDrop::Before : ModelDrop::After;
    return isAccepted(beside) ? std::optional(Drop{beside, row}) : std::nullopt;
}

void ModelGridDragDrop::dragStart(const DragInfo& drag) {
    // The selection is taken once, in the indexes of the model that will move the rows, as
    // dropSelection gets it unchanged.
    dragged = usesRootModel ? grid.modelSelection() : grid.selection();
    dragMove(drag);
}

void ModelGridDragDrop::dragMove(const DragInfo& drag) {
    const bool isOver = isOverGrid(drag);
    drop = isOver ? dropAt(drag.position) : std::nullopt;
    if (drop) {
        grid.setDropMarker(drop->where, {drop->target.row(), -1});
    } else {
        grid.clearDropMarker();
    }
    // Without an accepts function the arrow also shows over parts of the grid where dropAt finds
    // no row.
    showCursor(grid, wxCursor(drop || (isOver && !accepts) ? wxCURSOR_RIGHT_ARROW : wxCURSOR_NO_ENTRY));
}

bool ModelGridDragDrop::dragDrop(bool cancelled, const DragInfo& drag) {
    // Empties the stored place ahead of the early return, so that a cancelled drag leaves none
    // behind.
    const auto wanted = std::exchange(drop, {});
    grid.clearDropMarker();
    if (cancelled || !wanted || !model() || !isOverGrid(drag)) return false;
    const ModelIndex target = usesRootModel ? grid.model()->mapToRoot(wanted->target) : wanted->target;
    // Moving the rows may run code that destroys this object, and grid is one of its members.
    const quor::Guard guard(this);
    const auto moved = model()->dropSelection(wanted->where, target, dragged);
    if (moved && guard.isAlive()) {
        if (usesRootModel)
            grid.setModelSelection(*moved);
        else
            grid.setSelection(*moved);
    }
    return moved.has_value();
}

void ModelGridDragDrop::dragEnd(bool, const DragInfo&) {
    grid.clearDropMarker();
    showCursor(grid, wxNullCursor);
}

} // namespace qwx
