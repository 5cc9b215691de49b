/*
 * Shows a window's picture from cached bitmaps, so that painters run only when something changed.
 * The invalidating calls just set flags, collect the changed area and ask for a refresh; the
 * painters run later, inside the paint event. There, both buffers are fitted to the client area, a
 * changed picture is redrawn, and its pixels are copied below the overlay before that is drawn on
 * top.
 */
#include "widgets/graphics/canvas.h"

#include <utility>

#include <wx/dcclient.h>
#include <wx/dcmemory.h>
#include <wx/window.h>

namespace qwx {

// While scale and depth stay the same, the bitmap grows but doesn't shrink: with room for 300 x
// 200, a request for 200 x 250 makes one of 300 x 250. A size other than the last one returns true
// even if the bitmap is kept.
bool BackBuffer::resize(wxSize size, int depth) {
    const double scale = window ? window->GetContentScaleFactor() : 1;
    const bool isUsable = pixels.IsOk() && pixels.GetScaleFactor() == scale && pixels.GetDepth() == depth;
    const wxSize room = isUsable ? wxSize(pixels.GetLogicalSize()) : wxSize();
    const bool isOther = std::exchange(used, size) != size;
    if (isUsable && size.x <= room.x && size.y <= room.y) return isOther;
    release();
    size.IncTo(room);
    if (size.x > 0 && size.y > 0) pixels.CreateWithDIPSize(size, scale, depth);
    return true;
}

void Canvas::Layer::fit(wxSize size) {
    if (!painter)
        buffer.release();
    else if (buffer.resize(size))
        dirty = true;
}

bool Canvas::Layer::redraw() {
    if (!painter || !dirty) return false;
    painter(buffer.bitmap());
    dirty = false;
    return true;
}

void Canvas::attach(wxWindow* painted, Painter paint, Painter paintOverlay) {
    window = painted;
    base = {std::move(paint), BackBuffer(painted)};
    overlay = {std::move(paintOverlay), BackBuffer(painted)};
    if (!window) return;
    window->SetBackgroundStyle(wxBG_STYLE_PAINT);
    window->Bind(wxEVT_PAINT, &Canvas::onPaint, this);
    window->Bind(wxEVT_SIZE, &Canvas::onSize, this);
    invalidate();
}

void Canvas::invalidate() {
    base.dirty = true;
    invalidateOverlay();
}

void Canvas::invalidateOverlay() {
    overlay.dirty = true;
    if (!window) return;
    dirtyPart = window->GetClientSize();
    window->Refresh();
}

void Canvas::invalidateOverlay(const wxRect& part) {
    overlay.dirty = true;
    if (!window) return;
    // Parts add up until the next paint, which then restores one rectangle around them all.
    dirtyPart.Union(part);
    window->RefreshRect(part);
}

wxRect Canvas::shownPixels() const {
    return {window->ToPhys(window->GetClientSize())};
}

void Canvas::onSize(wxSizeEvent& event) {
    event.Skip();
    invalidate();
}

void Canvas::onPaint(wxPaintEvent&) {
    wxPaintDC dc(window); // clips to the area that has to be painted
    const wxSize size = window->GetClientSize();
    if (size.x <= 0 || size.y <= 0) return;
    const wxBitmap& shown = picture(size);
    if (shown.IsOk()) {
        dc.DrawBitmap(shown, 0, 0);
    } else {
        dc.SetBackground(window->GetBackgroundColour());
        dc.Clear();
    }
}

wxBitmap& Canvas::picture(wxSize size) {
    base.fit(size);
    overlay.fit(size);
    const bool baseChanged = base.redraw();
    if (!overlay.painter) return base.buffer.bitmap();
    if (baseChanged) overlay.dirty = true;
    // If the picture is unchanged, the overlay's pixels outside the dirty part are still right and
    // stay. Without a base painter there is nothing to copy.
    if (overlay.dirty && base.painter) restoreBelowOverlay(baseChanged ? wxRect(size) : dirtyPart);
    overlay.redraw();
    dirtyPart = {};
    return overlay.buffer.bitmap();
}

void Canvas::restoreBelowOverlay(const wxRect& part) {
    wxMemoryDC source;
    source.SelectObjectAsSource(base.buffer.bitmap());
    wxMemoryDC target(overlay.buffer.bitmap());
    // Both buffers use the same coordinates, so a part keeps its position.
    target.Blit(part.GetPosition(), part.GetSize(), &source, part.GetPosition());
}

} // namespace qwx
