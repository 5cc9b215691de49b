/*
 * Converts between page and window with one scale and one origin. The scale is the stored zoom or,
 * while fitting, is worked out anew from both sizes; the origin is the centring margin less the
 * scroll position. Changes of size, zoom or fit end in `scrollTo`, which brings the scroll
 * position back into its range.
 */
#include "screens/editor/canvas_view.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int fitMargin = 20;
/// Balances rounding errors: for a computer, 1.15 times 100 is a little less than 115.
constexpr double roundingSlack = 1e-6;

// Rounds down also below 0, so -0.5 becomes -1. A point just outside the page thus doesn't count
// as its first pixel.
int pixelAt(double place) {
    return int(std::floor(place + roundingSlack));
}

} // namespace

void CanvasView::setPageSize(wxSize size) {
    page = size;
    scrollTo(scroll);
}

void CanvasView::setWindowSize(wxSize size) {
    window = size;
    scrollTo(scroll);
}

double CanvasView::scale() const {
    // With an empty window or page there is nothing to fit, and an empty page would mean a
    // division by 0.
    if (!fits || wxRect(window).IsEmpty() || wxRect(page).IsEmpty()) return zoom;
    const bool hasMargin = window.x > fitMargin && window.y > fitMargin;
    // A window of 660 by 500 leaves 640 by 480, which shows a page of 320 by 240 at scale 2.
    const wxSize usable = hasMargin ? window - wxSize(fitMargin, fitMargin) : window;
    return std::min(double(usable.x) / page.x, double(usable.y) / page.y);
}

void CanvasView::setZoom(double newZoom, wxPoint anchor) {
    // Measured before the zoom changes, as the origin depends on it. If the anchor is 100 pixels
    // from the corner and the zoom doubles, its point moves to 200, and scrolling by 200 minus the
    // anchor brings it back.
    const wxRealPoint fromCorner = wxRealPoint(anchor) - origin();
    const double growth = newZoom / scale();
    zoom = newZoom;
    fits = false;
    scrollTo(wxPoint(int(std::lround(fromCorner.x * growth)), int(std::lround(fromCorner.y * growth))) -
             anchor);
}

void CanvasView::setFit(bool fit) {
    fits = fit;
    scrollTo(scroll);
}

wxSize CanvasView::scaledSize() const {
    return {int(std::ceil(page.x * scale() - roundingSlack)),
            int(std::ceil(page.y * scale() - roundingSlack))};
}

void CanvasView::scrollTo(wxPoint position) {
    // Negative where the page is smaller than the window; the limit is then 0, as `std::clamp`
    // needs an upper bound that isn't below the lower.
    const wxSize hidden = scaledSize() - window;
    scroll = {std::clamp(position.x, 0, std::max(hidden.x, 0)),
              std::clamp(position.y, 0, std::max(hidden.y, 0))};
}

wxRealPoint CanvasView::origin() const {
    const auto margin = [this](int length, int room) {
        return pixelAt(std::max(0.0, (room - length * scale()) / 2));
    };
    return wxPoint(margin(page.x, window.x), margin(page.y, window.y)) - scroll;
}

wxRect CanvasView::toWindow(const wxRect& rect) const {
    const double factor = scale();
    const wxRealPoint corner = origin();
    return {pixelAt(rect.x * factor + corner.x), pixelAt(rect.y * factor + corner.y),
            pixelAt(rect.width * factor), pixelAt(rect.height * factor)};
}

wxPoint CanvasView::toPage(wxPoint point) const {
    const wxRealPoint fromCorner = wxRealPoint(point) - origin();
    return {pixelAt(fromCorner.x / scale()), pixelAt(fromCorner.y / scale())};
}

wxRect CanvasView::toPage(const wxRect& rect) const {
    // Both corners are pixels inside the rectangle, so a page pixel that is only partly covered is
    // included.
    return {toPage(rect.GetTopLeft()), toPage(rect.GetBottomRight())};
}

wxPoint CanvasView::distanceOnPage(wxPoint way) const {
    const auto whole = [this](int length) {
        // Rounds the length without its sign: at scale 2, -3 becomes -1, where rounding down would
        // give -2.
        return (length < 0 ? -1 : 1) * pixelAt(std::abs(length) / scale());
    };
    return {whole(way.x), whole(way.y)};
}
