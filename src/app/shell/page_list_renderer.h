#pragma once

#include "widgets/graphics/icon.h"
#include "widgets/grid/cell_renderer.h"

/// Draws a row of a list of pages: the model's icon in a square at the left, then the title. A row whose
/// `ValueRole::CheckState` is true has a warning sign on its icon.
class PageListRenderer final : public qwx::DefaultGridCellRenderer {
  public:
    PageListRenderer();

    void draw(qwx::GridCellRenderInfo& info) override;
    int preferredHeight(const wxWindow& window) const override;

  private:
    const qwx::Icon warning;
};
