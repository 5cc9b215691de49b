/*
 * Paints graphics as thumbnails, both in the cells of a grid and in a free area such as a picker's
 * preview. Both ways end in drawThumbnail, which centres a scaled bitmap in the space left after
 * margins and text. showThumbnails gives a grid the renderer and the list together, because the
 * renderer can only look up rows of the list it was made with.
 */
#include "graphics/bitmaps/graphic_model_renderer.h"

#include <algorithm>

#include <wx/dc.h>

#include "framework/base/byte_size.h"
#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "widgets/graphics/elide.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/reflow_grid.h"

namespace {

constexpr int thumbnailMargin = 5;

// Draws nothing for a null graphic or an empty area. The area can become empty when the margins
// and the name use up a small cell.
void drawThumbnail(wxDC& dc, const wxRect& area, const Graphic* graphic) {
    const wxBitmap bitmap = graphic && !area.IsEmpty() ? graphic->scaledBitmap(area.GetSize()) : wxBitmap();
    if (bitmap.IsOk()) dc.DrawBitmap(bitmap, wxRect(bitmap.GetSize()).CentreIn(area).GetPosition(), true);
}

} // namespace

GraphicModelRenderer::GraphicModelRenderer(GraphicSourceModel& model, bool showsNames)
    : model(&model), showsNames(showsNames), selectorIcon(FindThemedPng("graphic-multi")) {}

void GraphicModelRenderer::draw(qwx::GridCellRenderInfo& info) {
    prepare(info);
    drawParts(info, Background);
    const quor::Model* const shown = info.grid->model();
    // The guarded pointer is empty once the list is gone. The cell then keeps just its background.
    if (!model || !shown) return;
    // The grid may show a proxy whose rows are ordered differently, so the index is mapped before
    // its row is used on the list.
    const quor::ModelIndex index = shown->mapToModel(info.index(), model.get());
    if (!index.isValid()) return;

    wxDC& dc = *info.dc;
    wxRect area = info.bounds;
    area.Deflate(thumbnailMargin);
    if (showsNames) {
        const quor::String name = qwx::ellipsizeEnd(model->getText(index), area.width, dc);
        const wxSize extent = dc.GetTextExtent(name);
        // Takes the name's strip off the bottom, so that the thumbnail can't cover it. With an
        // area 110 high and text 15 high, 94 remain for the picture and the name starts at 94.
        area.height -= extent.y + 1;
        dc.DrawText(name, area.x + (area.width - extent.x) / 2, area.y + area.height);
    }
    Graphic* const graphic = model->graphicAt(index.row()).get();
    if (graphic && model->graphicModel().prepareToDraw(*graphic)) drawThumbnail(dc, area, graphic);
    if (model->isSelectorRow(index.row())) {
        // The icon gets a background in the cell's colour, as it could be invisible on a picture.
        dc.DrawRectangle(area.GetPosition(), selectorIcon.bitmapSize(info.grid));
        dc.DrawBitmap(selectorIcon.getBitmap(info.grid), area.GetPosition(), true);
    }
}

void showThumbnails(qwx::ReflowGrid& grid, GraphicSourceModel& model) {
    constexpr int cellSize = 120;
    grid.setCellRenderer(new GraphicModelRenderer(model, true));
    grid.setModel(&model);
    grid.setCellWidth(cellSize);
    grid.setRowHeight(cellSize);
    grid.SetScrollRate(1, cellSize / 2);
}

void drawGraphicPreview(wxDC& dc, const wxRect& area, const Graphic* graphic) {
    const wxDCClipper clipper(dc, area);
    if (!graphic) return dc.DrawLabel(quor::translate("No Graphic\nSelected"), area, wxALIGN_CENTRE);

    // The thumbnail's part is 3:2 but at most half the width. An area of 300 x 80 gives min(120,
    // 150) = 120, which leaves 300 - 120 - 5 = 175 for the text.
    const int side = std::min(area.height * 3 / 2, area.width / 2);
    drawThumbnail(dc, wxRect(area.x, area.y, side, area.height).Deflate(thumbnailMargin), graphic);
    const wxRect textArea(area.x + side - 1, area.y, area.width - side - thumbnailMargin, area.height);
    const quor::String text = quor::String("%0\n%1x%2\n%3")
                                  .arg(qwx::ellipsizeEnd(graphic->name(), textArea.width, dc))
                                  .arg(graphic->width())
                                  .arg(graphic->height())
                                  .arg(quor::formatByteSize(graphic->storedSize()));
    dc.DrawLabel(text, textArea, wxALIGN_CENTRE);
}
