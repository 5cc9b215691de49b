#include "widgets/grid/bitmap_cell_renderer.h"

#include <algorithm>

#include <wx/dc.h>

#include "framework/models/model.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/grid/abstract_grid.h"

namespace qwx {

int AbstractBitmapGridCellRenderer::preferredHeight(const wxWindow& window) const {
    return std::max(DefaultGridCellRenderer::preferredHeight(window), minimumHeight);
}

int AbstractBitmapGridCellRenderer::preferredWidth(GridCellRenderInfo& info) const {
    const int iconWidth = iconOf(info).bitmapSize(info.grid).x;
    return DefaultGridCellRenderer::preferredWidth(info) + std::max(iconWidth, iconColumnWidth);
}

wxRect AbstractBitmapGridCellRenderer::editorRect(const GridCellRenderInfo& info) const {
    wxRect area = info.bounds;
    area.x += iconColumnWidth;
    area.width = std::max(0, area.width - iconColumnWidth);
    return area;
}

GridCellPicture AbstractBitmapGridCellRenderer::pictureOf(const GridCellRenderInfo& info) const {
    const Icon icon = iconOf(info);
    const wxBitmap bitmap = icon.getBitmap(info.grid);
    if (!bitmap.IsOk()) return {};
    const wxSize size = icon.bitmapSize(info.grid);
    return {size, [bitmap, size](wxDC& dc, const wxRect& area) {
                dc.DrawBitmap(bitmap, area.x, area.y + (area.height - size.y) / 2, true);
            }};
}

Icon BitmapGridCellRenderer::iconOf(const GridCellRenderInfo& info) const {
    if (source) return source(info);
    const quor::Model* const model = info.grid->model();
    if (!model) return {};
    const quor::ModelIndex index = info.index();
    return modelIcon(*model, index, model->isShownExpanded(index));
}

Icon modelIcon(const quor::Model& model, const quor::ModelIndex& index, bool isExpanded) {
    const Icon expandedIcon =
        isExpanded ? toIcon(model.getValue(index, quor::ValueRole::ActiveIcon)) : Icon();
    return expandedIcon.isEmpty() ? toIcon(model.getValue(index, quor::ValueRole::Icon)) : expandedIcon;
}

} // namespace qwx
