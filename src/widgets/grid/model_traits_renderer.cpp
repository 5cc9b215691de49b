/*
 * Maps a grid cell to the index it has in the renderer's own model, and lets that model draw the
 * cell. The default drawing steps in if there is no such index or if drawCell returns false.
 */
#include "widgets/grid/model_traits_renderer.h"

#include "widgets/grid/abstract_grid.h"

namespace qwx {

quor::ModelIndex ModelTraitsRenderer::indexOf(const GridCellRenderInfo& info) const {
    const quor::Model* const shown = info.grid->model();
    // The guarded pointer is null once the model has been destroyed.
    if (!model || !shown) return {};
    const quor::ModelIndex index = shown->mapToModel(info.index(), model.get());
    return model->isValid(index) ? index : quor::ModelIndex();
}

void ModelTraitsRenderer::draw(GridCellRenderInfo& info) {
    const quor::ModelIndex index = indexOf(info);
    if (index.isValid() && model->drawCell(index, {*model, index, *this, info})) return;
    drawDefault(info);
}

Icon ModelTraitsRenderer::iconOf(const GridCellRenderInfo& info) const {
    const quor::ModelIndex index = indexOf(info);
    if (!index.isValid() || !model->showsIcon(index)) return {};
    return modelIcon(*model, index, info.state.has(CellState::Expanded));
}

} // namespace qwx
