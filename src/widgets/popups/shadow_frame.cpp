/*
 * Gives a top window a soft shadow by means of a second frame around it. When the program is idle,
 * the decorator compares itself with its owner and takes over the owner's place and visibility.
 * Its paint handler has a renderer stretch one small blurred picture to the size needed, so that a
 * resize needs no new blur.
 */
#include "widgets/popups/shadow_frame.h"

#include <algorithm>

#include <agg_pixfmt_gray.h>
#include <agg_renderer_base.h>
#include <agg_rendering_buffer.h>
#include <wx/dcclient.h>
#include <wx/dcmemory.h>
#include <wx/image.h>

#include <agg_blur.h> // needs agg_renderer_base.h before it

#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/display_scale.h"

namespace qwx {

namespace {

/// Returns the shadow of a small square.
wxBitmap smallestShadow(int size, double opacity) {
    const int side = 4 * size;
    wxImage image(side, side);
    image.InitAlpha();
    std::fill_n(image.GetAlpha(), side * side, static_cast<unsigned char>(0));
    const auto core = static_cast<unsigned char>(std::min(opacity * 255, 255.0));
    // With a size of 16, the picture is 64 wide and the filled core covers 16 to 47. The blur then
    // fades each edge over 16 pixels both inwards and outwards, which just reaches the picture's
    // border.
    for (int y = size; y < 3 * size; ++y) std::fill_n(image.GetAlpha() + y * side + size, 2 * size, core);

    agg::rendering_buffer buffer(image.GetAlpha(), side, side, side);
    agg::pixfmt_gray8 alpha(buffer);
    const unsigned radius = std::min(size, 254); // the largest radius that the blur allows
    agg::stack_blur_gray8(alpha, radius, radius);
    return wxBitmap(image);
}

} // namespace

void ShadowRenderer::draw(wxDC& dc, const wxRect& area) {
    if (size <= 0) return;
    if (!picture.IsOk()) picture = smallestShadow(size, opacity);
    const int corner = 2 * size - 1;
    const int side = 4 * size;
    // Cuts the picture into three by three pieces. For a size of 16, the cuts are at 0, 31, 33 and
    // 64: the corners keep their 31 pixels, and only the 2 in the middle are stretched.
    const int source[] = {0, corner, side - corner, side};
    const int columns[] = {area.x - size, area.x + size - 1, area.x + area.width - size,
                           area.x + area.width + size - 1};
    const int rows[] = {area.y - size, area.y + size - 1, area.y + area.height - size,
                        area.y + area.height + size - 1};
    wxMemoryDC pieces;
    pieces.SelectObjectAsSource(picture);
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const int width = columns[column + 1] - columns[column];
            const int height = rows[row + 1] - rows[row];
            if (width <= 0 || height <= 0) continue;
            dc.StretchBlit(columns[column], rows[row], width, height, &pieces, source[column], source[row],
                           source[column + 1] - source[column], source[row + 1] - source[row]);
        }
    }
}

ShadowDecoratorFrame::ShadowDecoratorFrame(wxWindow* owner, int size)
    : owner(owner), size(size), shadow(size, 0.5) {
    // Has to come before Create, as wxGTK sets up the transparency when it makes the window.
    SetBackgroundStyle(wxBG_STYLE_TRANSPARENT);
    Create(owner, wxID_ANY, quor::String("shadow"), wxDefaultPosition, wxDefaultSize, Frame::popUpStyle);
    gtk::letClicksThrough(*this);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { onPaint(); });
    // The window manager doesn't send an event for every change.
    Bind(wxEVT_IDLE, [this](wxIdleEvent& event) {
        event.Skip();
        follow();
    });
}

void ShadowDecoratorFrame::follow() {
    if (const auto place = owner->GetScreenRect(); place != ownerPlace) {
        ownerPlace = place;
        // An owner of 200 by 100 at (50, 50) and a size of 16 give 232 by 132 at (34, 34).
        SetSize(wxRect(place).Inflate(size));
    }
    const bool isSeen = owner->IsShown() && IsTransparentBackgroundSupported();
    if (isSeen == IsShown()) return;
    if (isSeen) {
        ShowWithoutActivating();
    } else {
        Hide();
    }
}

void ShadowDecoratorFrame::onPaint() {
    wxPaintDC dc(this);
    const wxRect window(GetClientSize());
    const auto hole = wxRect(window).Deflate(size);
    wxRegion around(window);
    around.Subtract(hole);
    // The renderer also draws inside the rectangle; the clipping keeps that part out, so that only
    // the outer half of the shadow shows.
    dc.SetDeviceClippingRegion(around);
    shadow.draw(dc, hole);
}

ShadowFrame::ShadowFrame(wxWindow* parent, const quor::String& title, const quor::String& name)
    : Frame(parent, title, wxDefaultSize,
            wxBORDER_SIMPLE | wxFRAME_FLOAT_ON_PARENT | wxFRAME_TOOL_WINDOW | wxFRAME_NO_TASKBAR, name) {
    // This frame is the parent and destroys the decorator along with itself, so no pointer is
    // kept.
    new ShadowDecoratorFrame(this, 16);
}

} // namespace qwx
