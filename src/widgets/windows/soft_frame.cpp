/*
 * Paints a frame from the inside outwards: the face, then the inner line, then the border, each
 * one pixel further out.
 */
#include "widgets/windows/soft_frame.h"

#include <memory>

#include <wx/dc.h>
#include <wx/graphics.h>

namespace qwx {

void SoftFrame::draw(wxDC& dc, const wxRect& area) const {
    const std::unique_ptr<wxGraphicsContext> context(wxGraphicsContext::CreateFromUnknownDC(dc));
    context->Translate(area.x, area.y);
    const double gradientEnd = area.height - 2;
    context->SetPen(*wxTRANSPARENT_PEN);
    context->SetBrush(context->CreateLinearGradientBrush(0, 0, 0, gradientEnd, top, bottom));
    // In an area of 100 by 30, the face covers 2 to 98 across and 2 to 28 down.
    context->DrawRectangle(2, 2, area.width - 4, area.height - 4);
    context->SetBrush(*wxTRANSPARENT_BRUSH);
    const auto inner = wxGraphicsPenInfo().LinearGradient(0, 0, 0, gradientEnd, innerTop, innerBottom);
    context->SetPen(context->CreatePen(inner));
    // A line one pixel wide that is centred on 1.5 fills exactly the pixel from 1 to 2. Whole
    // numbers would blur it over two.
    context->DrawRoundedRectangle(1.5, 1.5, area.width - 3, area.height - 3, 1);
    context->SetPen(context->CreatePen(wxGraphicsPenInfo(border)));
    context->DrawRoundedRectangle(0.5, 0.5, area.width - 1, area.height - 1, 2);
}

} // namespace qwx
