/*
 * Paints on a bitmap through a graphics context that lies on a memory DC. Pen and brush are merely
 * stored until a drawing method needs them, while font and clip go to the context at once. Rows,
 * columns and frames are filled rectangles, which keeps them on whole pixels; curves are stroked
 * as paths.
 */
#include "widgets/charts/chart_renderer.h"

#include <numbers>

#include "widgets/graphics/smart_colour.h"

namespace qwx {

ChartRenderer::ChartRenderer(wxBitmap& target)
    : context(target), graphics(wxGraphicsContext::Create(context)) {
    // Gives the context a font from the start, as it can't measure or draw text without one.
    setFont(wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT), {});
}

void ChartRenderer::setPen(quor::ColourRgba colour, double width) {
    pen = colour;
    penWidth = width;
}

void ChartRenderer::setBrush(quor::ColourRgba colour) {
    brush = colour;
}

void ChartRenderer::setFont(const wxFont& font, quor::ColourRgba colour) {
    graphics->SetFont(font, toWxColour(colour));
}

void ChartRenderer::setClip(const wxRect& area) {
    // `Clip` intersects with the present clip, so without the reset an area could never grow
    // again.
    graphics->ResetClip();
    graphics->Clip(area.x, area.y, area.width, area.height);
}

void ChartRenderer::fillWith(quor::ColourRgba colour, const wxRect& area) {
    if (area.IsEmpty()) return;
    graphics->SetPen(*wxTRANSPARENT_PEN);
    graphics->SetBrush(wxBrush(toWxColour(colour)));
    graphics->DrawRectangle(area.x, area.y, area.width, area.height);
}

void ChartRenderer::fillRect(const wxRect& area) {
    fillWith(brush, area);
}

void ChartRenderer::drawFrame(const wxRect& area) {
    drawRow(area.GetLeft(), area.GetRight(), area.GetTop());
    drawRow(area.GetLeft(), area.GetRight(), area.GetBottom());
    drawColumn(area.GetLeft(), area.GetTop(), area.GetBottom());
    drawColumn(area.GetRight(), area.GetTop(), area.GetBottom());
}

void ChartRenderer::drawRow(int left, int right, int y) {
    // Both ends are included: from 10 to 19, the row is 10 pixels wide. If right is below left,
    // the area is empty and nothing is drawn.
    fillWith(pen, wxRect(left, y, right - left + 1, 1));
}

void ChartRenderer::drawColumn(int x, int top, int bottom) {
    fillWith(pen, wxRect(x, top, 1, bottom - top + 1));
}

void ChartRenderer::drawLines(const std::vector<wxPoint2DDouble>& points) {
    // A single point makes no line.
    if (points.size() < 2) return;
    graphics->SetPen(graphics->CreatePen(
        wxGraphicsPenInfo(toWxColour(pen), penWidth).Cap(wxCAP_PROJECTING).Join(wxJOIN_MITER)));
    graphics->SetBrush(*wxTRANSPARENT_BRUSH);
    graphics->StrokeLines(points.size(), points.data());
}

void ChartRenderer::drawText(const quor::String& text, wxPoint position, bool isUpright) {
    // The angle is in radians and turns the text counter-clockwise around the position.
    graphics->DrawText(text, position.x, position.y, isUpright ? std::numbers::pi / 2 : 0);
}

wxSize ChartRenderer::textExtent(const quor::String& text) const {
    if (text.empty()) return {};
    double width = 0, height = 0;
    graphics->GetTextExtent(text, &width, &height);
    return {int(width), int(height)};
}

} // namespace qwx
