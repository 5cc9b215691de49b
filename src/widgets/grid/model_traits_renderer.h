#pragma once

#include "framework/base/guarded_object.h"
#include "framework/models/model.h"
#include "widgets/grid/bitmap_cell_renderer.h"

namespace quor {

/// What a column gets that draws its cells itself.
struct FieldTraitsDrawParams {
    const Model& model;
    ModelIndex index;
    /// Draws the parts of the cell that the column leaves to it.
    qwx::IGridCellRenderer& renderer;
    qwx::GridCellRenderInfo& info;
};

} // namespace quor

namespace qwx {

/// Draws the cells of a model as its columns say: as a text, with an icon, or in a way of their own. The grid
/// may show the model through proxies, and the model may die before the renderer.
class ModelTraitsRenderer : public AbstractBitmapGridCellRenderer {
  public:
    explicit ModelTraitsRenderer(const quor::Model& model) : model(&model) {}

    void draw(GridCellRenderInfo& info) override;

  protected:
    Icon iconOf(const GridCellRenderInfo& info) const override;

  private:
    /// The invalid index when the cell doesn't belong to the model.
    quor::ModelIndex indexOf(const GridCellRenderInfo& info) const;

    const quor::GuardedPtr<const quor::Model> model;
};

} // namespace qwx
