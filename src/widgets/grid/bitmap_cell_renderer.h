#pragma once

#include "widgets/graphics/icon.h"
#include "widgets/grid/cell_renderer.h"

namespace quor {
class Model;
}

namespace qwx {

/// The base of renderers that show an icon before the text. Derived classes provide the icon.
class AbstractBitmapGridCellRenderer : public DefaultGridCellRenderer {
  public:
    /// Sets the least height of rows.
    void setMinimumHeight(int height) { minimumHeight = height; }
    /// Sets the width that editors leave free for the icon.
    void setIconColumnWidth(int width) { iconColumnWidth = width; }

    int preferredHeight(const wxWindow& window) const override;
    int preferredWidth(GridCellRenderInfo& info) const override;
    wxRect editorRect(const GridCellRenderInfo& info) const override;

  protected:
    /// Returns the icon of a cell; empty if it has none.
    virtual Icon iconOf(const GridCellRenderInfo& info) const = 0;
    GridCellPicture pictureOf(const GridCellRenderInfo& info) const override;

  private:
    int minimumHeight = 0;
    int iconColumnWidth = 0;
};

/// Shows icons from a function. Without a function, they come from the grid's model.
class BitmapGridCellRenderer final : public AbstractBitmapGridCellRenderer {
  public:
    using IconSource = std::function<Icon(const GridCellRenderInfo& info)>;

    explicit BitmapGridCellRenderer(IconSource source = {}) : source(std::move(source)) {}

  protected:
    Icon iconOf(const GridCellRenderInfo& info) const override;

  private:
    const IconSource source;
};

/// Returns the icon of a cell in the model. Expanded rows may have another icon.
Icon modelIcon(const quor::Model& model, const quor::ModelIndex& index, bool isExpanded);

} // namespace qwx
