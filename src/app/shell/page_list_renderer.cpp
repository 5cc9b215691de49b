/*
 * Paints a row in layers: the tinted background with the selection mark, the icon, the warning
 * sign if the model asks for it, and the title in the space that remains. Both pictures are
 * centred in the same area, which is why the sign lands on the icon.
 */
#include "app/shell/page_list_renderer.h"

#include <wx/dc.h>

#include "framework/models/model.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/grid/abstract_grid.h"

namespace {

/// Draws a selected row with a light tint and a mark at its edge. On the full colour of selections, the icons
/// would be hard to see.
void drawRowFace(const qwx::GridCellRenderInfo& info) {
    constexpr int markWidth = 3;
    const bool isSelected = info.state.has(qwx::CellState::Selected);
    const double selectedShare = info.grid->isFocusInside() ? 0.36 : 0.22;
    // The shares add up: a selected row under the mouse gets 0.36 + 0.08 = 0.44 of the accent
    // colour if the focus is inside the grid, and 0.30 otherwise. With neither state the share is
    // 0, which leaves the plain background.
    const double share = (isSelected ? selectedShare : 0) + (info.state.has(qwx::CellState::Hot) ? 0.08 : 0);
    const wxColour accent = qwx::systemColour(wxSYS_COLOUR_HIGHLIGHT);
    wxDC& dc = *info.dc;
    dc.SetPen(*wxTRANSPARENT_PEN);
    dc.SetBrush(qwx::mixColours(info.grid->look.backgroundColour(), accent, share));
    dc.DrawRectangle(info.bounds);
    if (!isSelected) return;
    dc.SetBrush(accent);
    dc.DrawRectangle(info.bounds.GetPosition(), wxSize(markWidth, info.bounds.height));
}

void drawRowIcon(const qwx::GridCellRenderInfo& info, const qwx::Icon& icon, int width) {
    const wxBitmap bitmap = icon.getBitmap(info.grid);
    // A row without a usable picture keeps the empty space, so its title still lines up with the
    // others.
    if (!bitmap.IsOk()) return;
    const wxRect area(info.bounds.GetPosition(), wxSize(width, info.bounds.height));
    info.dc->DrawBitmap(bitmap, wxRect(icon.bitmapSize(info.grid)).CentreIn(area).GetPosition());
}

} // namespace

PageListRenderer::PageListRenderer() : warning(FindThemedPng("warning-overlay")) {}

void PageListRenderer::draw(qwx::GridCellRenderInfo& info) {
    const quor::Model* const model = info.grid->model();
    if (!model) return;
    prepare(info);
    drawRowFace(info);
    const int iconWidth = preferredHeight(*info.grid); // even if the rows are flatter
    drawRowIcon(info, qwx::toIcon(model->getValue(info.index(), quor::ValueRole::Icon)), iconWidth);
    if (model->getValue(info.index(), quor::ValueRole::CheckState).toBool())
        drawRowIcon(info, warning, iconWidth);

    info.content = info.bounds;
    info.content.x += iconWidth;
    info.content.width -= iconWidth;
    info.textColour = info.grid->look.textColour();
    // In a grid narrower than the icon's square, no width is left for the title.
    if (info.content.width > 0) drawAlignedText(info, quor::Alignment::Left, quor::VerticalAlignment::Centre);
}

// Twice the height of a line of text, for example 32 pixels for 16. `draw` uses the same value as
// the width of the icon's square.
int PageListRenderer::preferredHeight(const wxWindow& window) const {
    return 2 * window.GetTextExtent(wxASCII_STR("Tp")).y;
}
