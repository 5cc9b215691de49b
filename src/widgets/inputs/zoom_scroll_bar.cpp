/*
 * Draws a scroll bar whose thumb has a handle at each end, and turns mouse input into a range of
 * start, visible part and total. The thumb's body scrolls, the handles change the visible part,
 * and a press on the track scrolls in steps while a timer runs. `hitTest` finds the part under the
 * pointer, and `hotPart` keeps it for painting and for the drag that follows. Painting, hit tests
 * and dragging share the scale of `thumbRect`, so a change there must be made in `dragMove` too.
 */
#include "widgets/inputs/zoom_scroll_bar.h"

#include <algorithm>

#include <wx/dcbuffer.h>

#include "widgets/dragging/drag_event_handler.h"
#include "widgets/windows/scroll_bar_skin.h"

namespace qwx {

namespace {

// Leaves 5 pixels of body between two handles of 6, so the shortest thumb can still be moved.
constexpr int minimumThumbLength = 17;
constexpr int handleLength = 6;

} // namespace

ZoomScrollBar2::ZoomScrollBar2(wxWindow* parent, int orientation)
    : Panel(parent, wxTAB_TRAVERSAL | wxBORDER_NONE, "quorpanel"), orientation(orientation) {
    // The buffered paint DC needs this style, and `paint` fills the whole background itself.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    SetMinSize(isVertical() ? wxSize(16, 18) : wxSize(18, 16));
    scrolling.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { stepBy(step); });
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) {
        wxAutoBufferedPaintDC dc(this);
        paint(dc);
    });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        Refresh();
    });
    Bind(wxEVT_MOTION, &ZoomScrollBar2::onMove, this);
    Bind(wxEVT_LEFT_DOWN, &ZoomScrollBar2::onPress, this);
    // The toolkit sends this instead of a second press, so `onDoubleClick` has to stand in for
    // `onPress` on the track.
    Bind(wxEVT_LEFT_DCLICK, &ZoomScrollBar2::onDoubleClick, this);
    Bind(wxEVT_LEFT_UP, [this](wxMouseEvent& event) {
        event.Skip();
        scrolling.Stop();
    });
    const auto crossed = [this](wxMouseEvent& event) {
        event.Skip();
        isMouseInside = event.Entering();
        // Scrolling ends when the pointer leaves, as the release of the button may then go to
        // another window.
        if (!isMouseInside) scrolling.Stop();
        Refresh();
    };
    Bind(wxEVT_ENTER_WINDOW, crossed);
    Bind(wxEVT_LEAVE_WINDOW, crossed);
}

bool ZoomScrollBar2::setRange(int64_t start, int64_t visible, int64_t total) {
    // Only the visible part is limited here. The start is taken as given, so callers must keep it
    // within the total.
    const Range wanted{start, clampVisible(visible), total};
    if (wanted == range) return false;
    range = wanted;
    Refresh();
    return true;
}

void ZoomScrollBar2::setRangeNotify(int64_t start, int64_t visible, int64_t total) {
    if (setRange(start, visible, total)) changed.emit(range.start, range.visible, range.total);
}

void ZoomScrollBar2::setVisibleLimits(int64_t minimum, int64_t maximum) {
    // The present range stays as it is, and the limits apply from the next change on.
    minimumVisible = minimum;
    maximumVisible = maximum;
}

int64_t ZoomScrollBar2::clampVisible(int64_t visible) const {
    // A negative limit means none. The maximum is applied last, so it wins if the two contradict
    // each other.
    if (minimumVisible >= 0) visible = std::max(visible, minimumVisible);
    if (maximumVisible >= 0) visible = std::min(visible, maximumVisible);
    return visible;
}

void ZoomScrollBar2::setZoom(double zoom, double scroll, int64_t total) {
    // With zoom 0.25, scroll 0.5 and a total of 1000, 250 units are visible, 750 remain for
    // scrolling, and the start is 375.
    auto visible = static_cast<int64_t>(static_cast<double>(total) * std::clamp(zoom, 0.0, 1.0));
    if (visible <= 0) visible = 1;
    // The visible part is at least 1 unit, but a total of 0 brings it back to 0 before the limits
    // are applied.
    visible = clampVisible(std::min(visible, total));
    const int64_t way = std::max<int64_t>(total - visible, 0);
    const auto start = static_cast<int64_t>(static_cast<double>(way) * std::clamp(scroll, 0.0, 1.0));
    setRangeNotify(start, visible, total);
}

double ZoomScrollBar2::zoomFraction() const {
    // An empty range counts as wholly visible, which also avoids a division by 0.
    return range.total == 0 ? 1 : static_cast<double>(range.visible) / static_cast<double>(range.total);
}

double ZoomScrollBar2::scrollFraction() const {
    const int64_t way = range.total - range.visible;
    // Divides by the room for scrolling and not by the total, so the greatest start gives 1. This
    // reverses `setZoom`: 375 of 750 is 0.5.
    return way == 0 ? 0 : static_cast<double>(range.start) / static_cast<double>(way);
}

void ZoomScrollBar2::stepBy(int steps) {
    const int width = GetClientSize().x;
    const int64_t way = std::max<int64_t>(range.total - range.visible, 0);
    const int64_t units = width > 0 ? steps * way / width : 0;
    setStart(std::clamp<int64_t>(range.start + units, 0, way));
}

void ZoomScrollBar2::setHandlesEnabled(bool enable) {
    handlesEnabled = enable;
    Refresh();
}

int ZoomScrollBar2::length() const {
    const wxSize size = GetClientSize();
    return isVertical() ? size.y : size.x;
}

wxRect ZoomScrollBar2::thumbRect() const {
    const wxSize size = GetClientSize();
    int64_t start = 0;
    // Without a total, the thumb fills the bar.
    int64_t thumbLength = length();
    if (range.total > 0) {
        // The minimum length is set aside before scaling, so that the thumb reaches the end
        // exactly when the range does. In a bar of 217 pixels, 200 are scaled: start 500 and
        // visible 500 of 1000 give a thumb at 100 with a length of 117.
        const int64_t way = std::max(length() - minimumThumbLength, 0);
        start = way * range.start / range.total;
        thumbLength = minimumThumbLength + way * range.visible / range.total;
    }
    const wxRect whole = isVertical() ? wxRect(1, 0, size.x - 2, 0) : wxRect(0, 1, 0, size.y - 2);
    return partOf(whole, static_cast<int>(start), static_cast<int>(thumbLength));
}

wxRect ZoomScrollBar2::partOf(const wxRect& thumb, int start, int partLength) const {
    if (isVertical()) return {thumb.x, thumb.y + start, thumb.width, partLength};
    return {thumb.x + start, thumb.y, partLength, thumb.height};
}

ZoomScrollBar2::Part ZoomScrollBar2::hitTest(wxPoint point) const {
    const wxRect thumb = thumbRect();
    if (!thumb.Contains(point)) return Part::Track;
    const int before = along(point) - along(thumb.GetPosition());
    // `GetBottomRight` is the last pixel inside the thumb, so both distances start at 0 and each
    // handle is 6 pixels long.
    const int after = along(thumb.GetBottomRight()) - along(point);
    if (handlesEnabled && before < handleLength) return Part::StartHandle;
    if (handlesEnabled && after < handleLength) return Part::EndHandle;
    return Part::Body;
}

void ZoomScrollBar2::paint(wxDC& dc) const {
    const auto colours = scrollBarColours();
    dc.SetBackground(colours.track);
    dc.Clear();
    dc.SetPen(*wxTRANSPARENT_PEN);
    const wxRect thumb = thumbRect();
    const int thumbLength = isVertical() ? thumb.height : thumb.width;
    const int bodyLength = thumbLength - 2 * handleLength;
    const bool isDragged = DragEventHandler::instance().isActiveHandler(this);
    const auto draw = [&](Part part, int start, int partLength) {
        constexpr int margin = 3;
        wxColour colour = colours.thumb;
        // Dragging goes before hovering, as the pointer may have left the bar during a drag.
        // `hotPart` outlives the pointer's visit, so hovering also needs `isMouseInside`.
        if (part == hotPart && isDragged) {
            colour = colours.draggedThumb;
        } else if (part == hotPart && isMouseInside) {
            colour = colours.hotThumb;
        }
        dc.SetBrush(colour);
        dc.DrawRectangle(
            partOf(thumb, start, partLength).Deflate(isVertical() ? margin : 0, isVertical() ? 0 : margin));
    };
    draw(Part::Body, handleLength, bodyLength);
    draw(Part::StartHandle, 0, handleLength);
    draw(Part::EndHandle, thumbLength - handleLength, handleLength);
    dc.SetBrush(colours.track);
    // Two lines in the colour of the track part the body from the handles. In a thumb of 17 pixels
    // they are at 6 and 10.
    dc.DrawRectangle(partOf(thumb, handleLength, 1));
    dc.DrawRectangle(partOf(thumb, thumbLength - handleLength - 1, 1));
}

void ZoomScrollBar2::setHotPart(Part part) {
    if (part == hotPart) return;
    hotPart = part;
    Refresh();
}

void ZoomScrollBar2::onMove(wxMouseEvent& event) {
    event.Skip();
    setHotPart(hitTest(event.GetPosition()));
    const auto handleCursor = isVertical() ? wxCURSOR_SIZENS : wxCURSOR_SIZEWE;
    SetCursor(hotPart == Part::Track ? wxNullCursor
                                     : wxCursor(hotPart == Part::Body ? wxCURSOR_HAND : handleCursor));
}

void ZoomScrollBar2::onPress(wxMouseEvent& event) {
    event.Skip();
    const wxPoint point = event.GetPosition();
    setHotPart(hitTest(point));
    if (hotPart != Part::Track) {
        // `dragged` starts from this range at each move, so rounding errors don't add up.
        rangeAtPress = range;
        DragEventHandler::beginDrag(this, event.GetButton(), ClientToScreen(point));
        return;
    }
    constexpr int interval = 100; // milliseconds
    step = along(point) < along(thumbRect().GetPosition()) ? -5 : 5;
    scrolling.Start(interval);
    // The first step comes at once, and the timer repeats it while the button is held.
    stepBy(step);
}

void ZoomScrollBar2::onDoubleClick(wxMouseEvent& event) {
    const quor::Guard self(this);
    const wxPoint point = event.GetPosition();
    doubleClicked.emit(point);
    if (!self.isAlive()) return;
    setHotPart(hitTest(point));
    // A quick second click on the track must scroll like the first. `onPress` skips the event
    // itself.
    if (hotPart == Part::Track) return onPress(event);
    event.Skip();
    if (hotPart == Part::Body) thumbDoubleClicked.emit(point);
}

/// Returns the range after dragging the highlighted part by a number of units.
ZoomScrollBar2::Range ZoomScrollBar2::dragged(int64_t units) const {
    Range result = rangeAtPress;
    const int64_t end = result.start + result.visible;
    if (hotPart == Part::Body) {
        result.start += units;
    } else if (hotPart == Part::StartHandle) {
        // The end stays in place, and at least 1 unit stays visible. From 200 to 500, a move by
        // 100 gives start 300 and visible 200, and a move by 400 stops at start 499.
        result.start = std::clamp<int64_t>(result.start + units, 0, std::max<int64_t>(end - 1, 0));
        result.visible = clampVisible(end - result.start);
    } else {
        // The start stays in place here. The end stops at the total, and 1 unit after the start.
        const int64_t newEnd = std::max(std::min(end + units, result.total), result.start + 1);
        result.visible = clampVisible(newEnd - result.start);
    }
    // Keeps the range inside the whole. `clampVisible` may have made it longer.
    result.start = std::clamp<int64_t>(result.start, 0, std::max<int64_t>(result.total - result.visible, 0));
    return result;
}

void ZoomScrollBar2::dragMove(const DragInfo& drag) {
    const int way = length() - minimumThumbLength;
    if (way <= 0) return; // the bar is too short for dragging
    // Turns pixels into units by the scale of `thumbRect`. With 200 pixels of way and a total of
    // 1000, 10 pixels are 50 units.
    range = dragged((along(drag.position) - along(drag.startPosition)) * rangeAtPress.total / way);
    Refresh();
    // Chosen before any signal is sent, as a slot may change `hotPart`.
    const auto& partDragged = hotPart == Part::Body          ? thumbDragged
                              : hotPart == Part::StartHandle ? startHandleDragged
                                                             : endHandleDragged;
    const quor::Guard self(this);
    // A copy, so that both signals pass the same range even if a slot of `changed` sets another
    // one.
    const Range told = range;
    changed.emit(told.start, told.visible, told.total);
    if (self.isAlive()) partDragged.emit(told.start, told.visible, told.total);
}

} // namespace qwx
