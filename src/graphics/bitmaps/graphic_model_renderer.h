#pragma once

#include "framework/base/guarded_object.h"
#include "widgets/graphics/icon.h"
#include "widgets/grid/cell_renderer.h"

class Graphic;
class GraphicSourceModel;

namespace qwx {
class ReflowGrid;
}

/// Draws the sources of a list as thumbnails. Selectors get a mark in the corner.
class GraphicModelRenderer final : public qwx::DefaultGridCellRenderer {
  public:
    /// The grid has to show this list, or a proxy of it.
    explicit GraphicModelRenderer(GraphicSourceModel& model, bool showsNames = false);

    void draw(qwx::GridCellRenderInfo& info) override;

  private:
    const quor::GuardedPtr<GraphicSourceModel> model;
    const bool showsNames;
    const qwx::Icon selectorIcon;
};

/// Makes a grid show a list as square thumbnails with their names.
void showThumbnails(qwx::ReflowGrid& grid, GraphicSourceModel& model);

/// Draws a thumbnail, and beside it the graphic's name and sizes. The graphic may be null.
void drawGraphicPreview(wxDC& dc, const wxRect& area, const Graphic* graphic);
