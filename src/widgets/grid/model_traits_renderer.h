#pragma once

#include "framework/base/guarded_object.h"
#include "framework/models/model.h"
#include "widgets/grid/bitmap_cell_renderer.h"

namespace quor {

/// Passed to a column's own function for drawing a cell.
struct FieldTraitsDrawParams {
    const Model& model;
    ModelIndex index;
    /// Draws the parts of the cell that the column doesn't draw itself.
    qwx::IGridCellRenderer& renderer;
    qwx::GridCellRenderInfo& info;
};

} // namespace quor

namespace qwx {

/// Draws the cells of a model as its columns define: as a text, with an icon, or by a function of the column.
/// The grid may show the model through proxies. The model may be destroyed before the renderer.
class ModelTraitsRenderer : public AbstractBitmapGridCellRenderer {
  public:
    explicit ModelTraitsRenderer(const quor::Model& model) : model(&model) {}

    void draw(GridCellRenderInfo& info) override;

  protected:
    Icon iconOf(const GridCellRenderInfo& info) const override;

  private:
    /// Returns the invalid index if the cell doesn't belong to the model.
    quor::ModelIndex indexOf(const GridCellRenderInfo& info) const;

    const quor::GuardedPtr<const quor::Model> model;
};

} // namespace qwx
