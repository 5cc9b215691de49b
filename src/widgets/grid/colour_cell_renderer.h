#pragma once

#include <optional>

#include "framework/base/colour.h"
#include "widgets/grid/cell_renderer.h"

namespace qwx {

/// Shows a small box with a colour before the text.
class ColourGridCellRenderer final : public DefaultGridCellRenderer {
  public:
    /// Returns nothing for a cell without a colour.
    using ColourSource = std::function<std::optional<quor::ColourRgba>(const GridCellRenderInfo& info)>;

    explicit ColourGridCellRenderer(ColourSource source) : source(std::move(source)) {}

  protected:
    GridCellPicture pictureOf(const GridCellRenderInfo& info) const override;

  private:
    const ColourSource source;
};

} // namespace qwx
