#pragma once

#include <optional>

#include "widgets/graphics/gradient.h"
#include "widgets/grid/cell_renderer.h"

namespace qwx {

/// Shows a small box with a gradient before the text.
class GradientGridCellRenderer final : public DefaultGridCellRenderer {
  public:
    /// Returns nothing for a cell without a gradient.
    using GradientSource = std::function<std::optional<Gradient>(const GridCellRenderInfo& info)>;

    explicit GradientGridCellRenderer(GradientSource source) : source(std::move(source)) {}

  protected:
    GridCellPicture pictureOf(const GridCellRenderInfo& info) const override;

  private:
    const GradientSource source;
};

} // namespace qwx
