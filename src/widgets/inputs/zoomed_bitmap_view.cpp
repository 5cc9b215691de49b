#include "widgets/inputs/zoomed_bitmap_view.h"

#include <algorithm>
#include <utility>
#include <vector>

#include <wx/dcclient.h>
#include <wx/graphics.h>
#include <wx/image.h>

namespace qwx {

namespace {

wxBitmap checkerboardTile() {
    constexpr int square = 8;
    wxImage tile(2 * square, 2 * square);
    tile.Clear(191);
    for (const int corner : {0, square}) tile.SetRGB({corner, corner, square, square}, 255, 255, 255);
    return tile;
}

} // namespace

ZoomedBitmapView::ZoomedBitmapView(wxWindow* parent) : ZoomedWindow(parent) {
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    SetScrollRate(16, 16);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { paint(); });
    viewChanged.connect(this, [this] {
        Refresh();
        if (controls && std::exchange(controlledZoom, zoom()) != zoom()) controls->updateControls();
    });
    fitChanged.connect(this, [this] {
        if (controls) controls->updateControls();
    });
}

ZoomedBitmapView::~ZoomedBitmapView() {
    if (controls) controls->setTarget(nullptr);
}

void ZoomedBitmapView::setBitmap(const wxBitmap& bitmap) {
    shown = bitmap;
    setContentSize(shown.IsOk() ? shown.GetSize() : wxSize());
}

void ZoomedBitmapView::setBorderShown(bool isShown) {
    hasBorder = isShown;
    Refresh();
}

void ZoomedBitmapView::setCheckerboardShown(bool isShown) {
    hasCheckerboard = isShown;
    Refresh();
}

void ZoomedBitmapView::setControls(ZoomControls& newControls) {
    if (controls) controls->setTarget(nullptr);
    controls = &newControls;
    controls->setTarget(this);
}

void ZoomedBitmapView::paint() {
    wxPaintDC dc(this);
    dc.SetBackground(GetBackgroundColour());
    dc.Clear();
    if (!shown.IsOk()) return;
    const wxRect area = toWindow(wxRect(contentSize()));
    if (area.IsEmpty()) return;
    DoPrepareDC(dc);
    if (hasCheckerboard) {
        dc.SetPen(*wxTRANSPARENT_PEN);
        dc.SetBrush(wxBrush(checkerboardTile()));
        dc.DrawRectangle(area);
    }
    if (hasBorder) {
        dc.SetPen(wxPen(wxColour(128, 128, 128)));
        dc.SetBrush(*wxTRANSPARENT_BRUSH);
        dc.DrawRectangle(area.Inflate(1, 1));
    }
    if (zoom() > 1)
        drawEnlarged(dc);
    else
        dc.GetGraphicsContext()->DrawBitmap(shown, area.x, area.y, area.width, area.height);
}

// The context would blur the pixels.
void ZoomedBitmapView::drawEnlarged(wxDC& dc) const {
    const wxRect whole = toWindow(wxRect(contentSize()));
    const wxRect seen = whole.Intersect(wxRect(viewOriginPixels(), GetClientSize()));
    if (seen.IsEmpty()) return;
    const auto sourceAt = [&](int x, int y) {
        return wxPoint(int64_t(x - whole.x) * shown.GetWidth() / whole.width,
                       int64_t(y - whole.y) * shown.GetHeight() / whole.height);
    };
    const wxRect part(sourceAt(seen.x, seen.y), sourceAt(seen.GetRight(), seen.GetBottom()));
    const wxImage source = shown.GetSubBitmap(part).ConvertToImage();
    wxImage enlarged(seen.GetSize(), false);
    if (source.HasAlpha()) enlarged.SetAlpha();
    const unsigned char *const colours = source.GetData(), *const alphas = source.GetAlpha();
    unsigned char *colour = enlarged.GetData(), *alpha = enlarged.GetAlpha();
    std::vector<int> columns(seen.width);
    for (int x = 0; x < seen.width; ++x) columns[x] = sourceAt(seen.x + x, seen.y).x - part.x;
    for (int y = 0; y < seen.height; ++y) {
        const size_t row = size_t(sourceAt(seen.x, seen.y + y).y - part.y) * part.width;
        for (const int column : columns) {
            colour = std::copy_n(colours + 3 * (row + column), 3, colour);
            if (alphas) *alpha++ = alphas[row + column];
        }
    }
    dc.DrawBitmap(enlarged, seen.GetPosition(), true);
}

} // namespace qwx
