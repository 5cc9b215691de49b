#include "widgets/properties/property_grid_cell_renderer.h"

#include "framework/models/model.h"
#include "widgets/grid/abstract_grid.h"

namespace quor {

void PropertyGridCellRenderer::draw(qwx::GridCellRenderInfo& info) {
    constexpr int valueColumn = 1;
    const Model* const model = info.grid->model();
    info.bold = model && info.column == valueColumn && !(model->getFlags(info.index()) & ModelFlag::Default);
    drawDefault(info);
}

} // namespace quor
