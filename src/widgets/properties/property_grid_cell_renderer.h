#pragma once

#include "widgets/grid/cell_renderer.h"

namespace quor {

/// Draws the rows of a property model. Values that differ from their defaults are bold.
class PropertyGridCellRenderer final : public qwx::DefaultGridCellRenderer {
  public:
    void draw(qwx::GridCellRenderInfo& info) override;
};

} // namespace quor
