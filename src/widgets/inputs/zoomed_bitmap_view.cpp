/*
 * Draws either a bitmap, held in `shown`, or a large image, held in `large`. `setBitmap` and
 * `setImage` choose between them by clearing the other, and `paint` draws the one that is set. A
 * large image at a zoom below 1 is not scaled while painting: `paint` asks `reduceTo` for a copy
 * of the right size, which a worker makes, and the result triggers another paint. From zoom 1
 * upwards, just the part in sight is cut out and enlarged.
 */
#include "widgets/inputs/zoomed_bitmap_view.h"

#include <utility>

#include <wx/dcclient.h>
#include <wx/image.h>

#include "framework/base/message_delegate_server.h"
#include "framework/services/async_service.h"
#include "widgets/graphics/canvas_painter.h"
#include "widgets/graphics/resize_image.h"

namespace qwx {

namespace {

/// The largest number of pixels that is drawn at once. The toolkit converts the whole bitmap each time, which
/// takes long for a photo.
constexpr int quicklyDrawn = 1 << 20;

// The conversion comes before the multiplication, as 50000 x 50000 pixels, for example, would
// overflow an int.
int64_t countPixels(wxSize size) {
    return int64_t(size.x) * size.y;
}

/// Returns an image that workers can read without copying its pixels. The UI thread releases the image, as
/// only that thread may change its reference count.
std::shared_ptr<const wxImage> keepForWorkers(const wxImage& image) {
    return {
        new wxImage(image), [](const wxImage* kept) {
            // The posted function owns the image, so the image is deleted together with that
            // function, not by the thread that drops the last shared pointer.
            quor::MessageDelegateServer::instance().post([image = std::unique_ptr<const wxImage>(kept)] {});
        }};
}

wxBitmap checkerboardTile() {
    constexpr int square = 8;
    wxImage tile(2 * square, 2 * square);
    tile.Clear(191);
    // The white squares lie at (0, 0) and (8, 8), on the diagonal of the 16 x 16 tile, so the
    // pattern continues across the edges when the brush repeats it.
    for (const int corner : {0, square}) tile.SetRGB({corner, corner, square, square}, 255, 255, 255);
    return tile;
}

} // namespace

ZoomedBitmapView::ZoomedBitmapView(wxWindow* parent) : ZoomedWindow(parent) {
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    SetScrollRate(16, 16);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) {
        wxPaintDC dc(this);
        paint(dc);
        if (!HasFocus()) return;
        // `paint` may have shifted the origin by the scroll position, but the focus frame belongs
        // to the window's edge.
        dc.SetDeviceOrigin(0, 0);
        dc.SetPen(systemColour(wxSYS_COLOUR_HIGHLIGHT));
        dc.SetBrush(*wxTRANSPARENT_BRUSH);
        dc.DrawRectangle(GetClientSize());
    });
    for (const auto& type : {wxEVT_SET_FOCUS, wxEVT_KILL_FOCUS})
        Bind(type, [this](wxFocusEvent& event) {
            event.Skip();
            Refresh();
        });
    viewChanged.connect(this, [this] {
        Refresh();
        // `viewChanged` also leads here when the zoom is the same as before; the exchange stores
        // the new zoom and lets the controls update only if it differs from the last one.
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
    large.reset();
    shown = bitmap;
    setContentSize(shown.IsOk() ? shown.GetSize() : wxSize());
}

void ZoomedBitmapView::setImage(const wxImage& image) {
    if (!image.IsOk()) return setBitmap({});
    if (countPixels(image.GetSize()) <= quicklyDrawn) return setBitmap(image);
    if (large && large->IsSameAs(image)) return;
    // `reducedSize` must be reset along with `reduced`. Otherwise a new image of the same size as
    // the last would make `reduceTo` return early, and nothing would be drawn.
    shown = reduced = wxBitmap();
    reducedSize = wxSize();
    large = keepForWorkers(image);
    setContentSize(large->GetSize());
}

// Requests a copy of `large` in the given size. Repeated paints with an unchanged size return at
// once. Until the new copy arrives, the previous one stays in `reduced`, and `paint` stretches it
// to fit.
void ZoomedBitmapView::reduceTo(wxSize size) {
    if (std::exchange(reducedSize, size) == size) return;
    if (!worker) worker = std::make_unique<quor::AsyncService>(nullptr, 1);
    worker->discardJobs();
    worker->post(
        this, [image = large, size] { return resizeImage(*image, size); },
        [this, image = large.get(), size](const wxImage& made) {
            // A job that was already running can still deliver its result. If 400 x 300 was
            // requested and then 200 x 150, the first result is dropped here.
            if (image != large.get() || size != reducedSize) return;
            reduced = wxBitmap(made);
            Refresh();
        },
        [](const quor::Exception&) {});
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

void ZoomedBitmapView::paint(wxDC& dc) {
    CanvasPainter painter(dc);
    painter.clear(GetBackgroundColour());
    if (!shown.IsOk() && !large) return;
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
    const wxRealPoint origin(view().xOffset, view().yOffset);
    if (large && zoom() < 1) {
        // The copy is made in physical pixels: an area 400 wide at a scale factor of 2 needs 800
        // pixels, which are then drawn with a scale of 400 / 800 = 0.5.
        reduceTo(area.GetSize() * GetContentScaleFactor());
        if (!reduced.IsOk()) return;
        painter.setTransform(double(area.width) / reduced.GetWidth(), origin);
        return painter.drawBitmap(reduced);
    }
    const wxRect part = partToDraw();
    // Moves the part to its place in the whole: with an origin of 10, a zoom of 2 and a part that
    // starts at 100, drawing starts at 210.
    painter.setTransform(zoom(), {origin.x + part.x * zoom(), origin.y + part.y * zoom()});
    if (large)
        painter.drawBitmap(large->GetSubImage(part));
    else
        painter.drawBitmap(part.GetSize() == shown.GetSize() ? shown : shown.GetSubBitmap(part));
}

// Finds the pixels in sight by undoing offset and zoom: place 210 with offset 10 and zoom 2 is
// pixel 100. The extra pixel on each side makes up for rounding, and the intersection keeps the
// part inside the bitmap. If nothing is in sight, the whole is returned, since an empty part
// cannot be cut out.
wxRect ZoomedBitmapView::partToDraw() const {
    const wxRect all(contentSize());
    if (zoom() < 1 || countPixels(all.GetSize()) <= quicklyDrawn) return all;
    const auto inBitmap = [this](int place, double offset) { return int((place - offset) / zoom()); };
    const wxPoint start = CalcUnscrolledPosition(wxPoint());
    const wxPoint end = start + GetClientSize();
    const wxPoint first(inBitmap(start.x, view().xOffset), inBitmap(start.y, view().yOffset));
    const wxPoint last(inBitmap(end.x, view().xOffset), inBitmap(end.y, view().yOffset));
    const wxRect seen = wxRect(first, last).Inflate(1).Intersect(all);
    return seen.IsEmpty() ? all : seen;
}

} // namespace qwx
