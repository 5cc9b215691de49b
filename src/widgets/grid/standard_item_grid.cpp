/*
 * Stacks a sorting proxy on the grid's own item model. The grid shows the proxy, but the renderer
 * gets the item model, so a shown row must be mapped to the root before its item is looked up.
 */
#include "widgets/grid/standard_item_grid.h"

#include "widgets/grid/model_traits_renderer.h"

namespace qwx {

StandardItemGrid::StandardItemGrid(wxWindow* parent)
    : AbstractModelGrid(parent, wxVSCROLL | wxHSCROLL | wxBORDER_THEME,
                        std::make_unique<GridAxisAutoVariable>()) {
    setRowHeightFollowsRenderer();
    look.setEllipsize(true);
    behaviour.keepsSelectionByModel = true;
    sorted.setSourceModel(&items);
    setModel(&sorted);
    setCellRenderer(new ModelTraitsRenderer(items));
}

void StandardItemGrid::clear() {
    const quor::Guard guard(this);
    // The selection goes before the items that its indexes refer to.
    clearSelection();
    if (guard.isAlive()) items.clear();
}

quor::RCPtr<quor::StandardModelItem> StandardItemGrid::itemAt(int row) const {
    const quor::ModelIndex index = sorted.mapToRoot(sorted.index(row, 0));
    return items.isValid(index) ? items.rowAt(index) : nullptr;
}

} // namespace qwx
