#pragma once

#include "widgets/graphics/icon.h"
#include "widgets/grid/cell_renderer.h"

namespace quor {
class Model;
}

namespace qwx {

/// The base of renderers that show an icon before the text. Heirs say which one.
class AbstractBitmapGridCellRenderer : public DefaultGridCellRenderer {
  public:
    /// Of a row.
    void setMinimumHeight(int height) { minimumHeight = height; }
    /// Room for icons that columns keep free even where a cell has none, and that editors leave visible.
    void setIconColumnWidth(int width) { iconColumnWidth = width; }

    int preferredHeight(const wxWindow& window) const override;
    int preferredWidth(GridCellRenderInfo& info) const override;
    wxRect cellRect(const wxRect& area, GridCellRenderInfo& info) const override;

  protected:
    /// Empty for a cell without one.
    virtual Icon iconOf(const GridCellRenderInfo& info) const = 0;
    GridCellPicture pictureOf(const GridCellRenderInfo& info) const override;

  private:
    int minimumHeight = 0;
    int iconColumnWidth = 0;
};

/// Shows the icons that a function tells, or else those of the grid's model.
class BitmapGridCellRenderer final : public AbstractBitmapGridCellRenderer {
  public:
    using IconSource = std::function<Icon(const GridCellRenderInfo& info)>;

    explicit BitmapGridCellRenderer(IconSource source = {}) : source(std::move(source)) {}

  protected:
    Icon iconOf(const GridCellRenderInfo& info) const override;

  private:
    const IconSource source;
};

/// The icon that a model gives a cell. An expanded row may have one of its own.
Icon modelIcon(const quor::Model& model, const quor::ModelIndex& index, bool isExpanded);

} // namespace qwx
