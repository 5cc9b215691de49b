/*
 * Keeps two views: the requested one, and the effective one, which is either the requested view or
 * the fitted one. `updateView` chooses between them and adapts the scrolled area. `recentre` then
 * computes offsets from the effective zoom and stores them through `setView`, which emits
 * `viewChanged`. So `updateView` has to run before `recentre` whenever the content, the window or
 * the fitting changes.
 */
#include "widgets/layout/zoomed_window.h"

#include <algorithm>
#include <cmath>

#include "widgets/windows/app.h"

namespace qwx {

namespace {

/// Returns an enlarged length, rounded up. Rounding errors don't add a pixel.
int enlarged(int length, double zoom) {
    // 100 * 1.1 is slightly more than 110 in floating point and would become 111 without the
    // subtraction.
    return static_cast<int>(std::ceil(length * zoom - 1e-6));
}

} // namespace

ZoomedWindow::ZoomedWindow(wxWindow* parent, long style)
    : ScrolledWindow(parent, style | wxHSCROLL | wxVSCROLL, "panel"),
      background(SmartColour(wxSYS_COLOUR_BTNFACE),
                 [this](const wxColour& colour) { SetBackgroundColour(colour); }),
      foreground(SmartColour(wxSYS_COLOUR_BTNTEXT),
                 [this](const wxColour& colour) { SetForegroundColour(colour); }) {
    // One scroll unit is one pixel, so the content can be scrolled to any pixel.
    SetScrollRate(1, 1);
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) { onSize(event); });
    for (const auto& type : {wxEVT_SCROLLWIN_TOP, wxEVT_SCROLLWIN_BOTTOM, wxEVT_SCROLLWIN_LINEUP,
                             wxEVT_SCROLLWIN_LINEDOWN, wxEVT_SCROLLWIN_PAGEUP, wxEVT_SCROLLWIN_PAGEDOWN,
                             wxEVT_SCROLLWIN_THUMBTRACK, wxEVT_SCROLLWIN_THUMBRELEASE}) {
        Bind(type, [this](wxScrollWinEvent& event) { onScroll(event); });
    }
}

void ZoomedWindow::setContentSize(wxSize size) {
    content = size;
    updateView();
    recentre();
}

void ZoomedWindow::setZoom(double zoom) {
    // Fitting ends first, as the new zoom wouldn't become effective otherwise, and `recentre`
    // would use the fitted zoom.
    setFitToWindow(false);
    setView({zoom, requested.xOffset, requested.yOffset});
    recentre();
}

void ZoomedWindow::setFitToWindow(bool fit) {
    if (fit == fits) return;
    fits = fit;
    updateView();
    recentre();
    fitChanged.emit();
}

void ZoomedWindow::setView(const View& view) {
    requested = view;
    updateView();
    viewChanged.emit();
}

// Content of 200x100 in a window of 400x300 gets the smaller zoom of 2 and 3, which is 2, with
// offsets of 0 and 50. If either has no area, the result is the default view with a zoom of 1.
ZoomedWindow::View ZoomedWindow::fittedView() const {
    const wxSize client = GetClientSize();
    if (content.x <= 0 || content.y <= 0 || client.x <= 0 || client.y <= 0) return {};
    const double zoom = std::min(double(client.x) / content.x, double(client.y) / content.y);
    return {zoom, (client.x - zoom * content.x) / 2, (client.y - zoom * content.y) / 2};
}

wxRect ZoomedWindow::toWindow(const wxRect& rect) const {
    const auto& [zoom, xOffset, yOffset] = effective;
    // Position and size are cut to whole pixels separately. With a zoom of 1.5 and an offset of
    // 10, an x of 3 becomes 14, and a width of 3 becomes 4.
    return {static_cast<int>(zoom * rect.x + xOffset), static_cast<int>(zoom * rect.y + yOffset),
            static_cast<int>(rect.width * zoom), static_cast<int>(rect.height * zoom)};
}

void ZoomedWindow::updateView() {
    effective = fits ? fittedView() : requested;
    updateVirtualSize();
}

void ZoomedWindow::updateVirtualSize() {
    wxSize room = GetClientSize();
    room.IncTo({enlarged(content.x, effective.zoom), enlarged(content.y, effective.zoom)});
    auto* target = GetTargetWindow();
    // New scroll bars can change the client size and thus lead back here through a size event.
    // Stopping at an equal size ends that cycle.
    if (target->GetVirtualSize() == room) return;
    target->SetVirtualSize(room);
    AdjustScrollbars();
}

void ZoomedWindow::recentre() {
    const wxSize client = GetClientSize();
    const auto offset = [this](int length, int room) {
        const double size = length * effective.zoom;
        // Content larger than the window starts at 0, so that scrolling reaches all of it.
        // Otherwise half of the spare room is cut to a whole pixel: 99 pixels give an offset of
        // 49.
        return size > room ? 0.0 : std::trunc((room - size) / 2);
    };
    // Keeps the requested zoom, not the fitted one, so it is still there when fitting ends.
    setView({requested.zoom, offset(content.x, client.x), offset(content.y, client.y)});
}

void ZoomedWindow::setTargetWindow(wxWindow* target) {
    auto* last = GetTargetWindow();
    // The handler is bound only to a separate target, as the constructor already handles this
    // window's own size events. Unbinding first also keeps it from being bound twice when the same
    // target is set again.
    if (last != this) last->Unbind(wxEVT_SIZE, &ZoomedWindow::onTargetSize, this);
    if (target && target != this) target->Bind(wxEVT_SIZE, &ZoomedWindow::onTargetSize, this);
    SetTargetWindow(target ? target : this);
}

void ZoomedWindow::onTargetSize(wxSizeEvent& event) {
    event.Skip();
    updateView();
}

void ZoomedWindow::onSize(wxSizeEvent& event) {
    event.Skip();
    // The target is resized first, because the scrolled area set by `updateView` belongs to it.
    if (GetTargetWindow() != this) GetTargetWindow()->SetSize(GetClientSize());
    updateView();
    recentre();
}

void ZoomedWindow::onScroll(wxScrollWinEvent& event) {
    event.Skip();
    // Emits the signal later, as the toolkit scrolls after this event.
    App::postToMainThread(this, [this] { viewChanged.emit(); });
}

} // namespace qwx
