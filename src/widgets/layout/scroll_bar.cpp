/*
 * Provides a scroll bar that is either the toolkit's own or drawn here, depending on the theme. In
 * native mode `impl` stays null, and the public methods pass their calls to the base class.
 * Otherwise `ScrollBarImpl` holds the values and turns presses and drags into calls of `lineStep`,
 * `pageStep` and `trackThumbPosition`. These change the position through `moveTo`, then send
 * scroll events at once, so handlers run in the middle of these methods.
 */
#include "widgets/layout/scroll_bar.h"

#include <algorithm>

#include <wx/dcbuffer.h>
#include <wx/settings.h>
#include <wx/timer.h>

#include "widgets/graphics/theme.h"
#include "widgets/windows/scroll_bar_skin.h"

namespace qwx {

/// Draws the scroll bar, and handles the mouse.
class ScrollBarImpl {
  public:
    ScrollBarImpl(ScrollBar& bar, int orientation) : bar(bar) {
        skin.orientation = orientation;
        setValues(0, 1, 2, 1);
        // Repeats the step at the pressed point until `release` stops the timer.
        repeat.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { stepAt(pressed); });
    }

    bool setValues(int newPosition, int newThumbSize, int newRange, int newPageSize) {
        const bool isNew = newPosition != skin.position || newThumbSize != thumbSize || newRange != range ||
                           newPageSize != skin.page;
        thumbSize = newThumbSize;
        range = newRange;
        skin.position = newPosition;
        // The maximum is inclusive: a range of 100 ends at 99.
        skin.maximum = newRange - 1;
        skin.page = newPageSize;
        return isNew;
    }
    bool moveTo(int position) {
        const int last = skin.position;
        // With a range of 100 and a page of 20, position 95 becomes 80. The inner maximum covers a
        // page larger than the range, where the upper limit would be negative and `clamp`
        // undefined.
        skin.position = std::clamp(position, 0, std::max(range - skin.page, 0));
        return skin.position != last;
    }

    void paint() {
        wxAutoBufferedPaintDC dc(&bar);
        dc.SetBackground(scrollBarColours().track);
        dc.Clear();
        updateArea();
        skin.paint(bar, dc);
    }

    void press(wxPoint point);
    void drag(wxPoint point);
    /// Ends a press. Returns true if the thumb was being dragged.
    bool release();

    ScrollBarSkin skin;
    int thumbSize = 1;
    int range = 2;

  private:
    void updateArea() { skin.area = bar.GetClientRect(); }
    void stepAt(wxPoint point);

    ScrollBar& bar;
    wxPoint pressed;
    int positionAtPress = 0;
    wxTimer repeat;
};

void ScrollBarImpl::press(wxPoint point) {
    bar.CaptureMouse();
    updateArea();
    pressed = point;
    positionAtPress = skin.position;
    if (skin.hasNoThumb()) return;
    if (skin.thumbRect().Contains(point)) {
        // A value of 0 or more marks a drag in progress; `drag` and `release` test for it.
        skin.dragPixel = skin.positionToPixel(skin.position);
    } else {
        constexpr int interval = 100; // milliseconds
        // Started before the first step, so that if a handler of that step ends the press,
        // `release` finds the timer running and stops it.
        repeat.Start(interval);
        stepAt(point);
    }
}

// Makes at most one step. The areas are tested anew on each repetition, so paging ends when the
// point lies in neither page area any more.
void ScrollBarImpl::stepAt(wxPoint point) {
    if (skin.startArrowRect().Contains(point)) return bar.lineStep(-1);
    if (skin.endArrowRect().Contains(point)) return bar.lineStep(1);
    if (skin.pageBeforeRect().Contains(point)) return bar.pageStep(-1);
    if (skin.pageAfterRect().Contains(point)) return bar.pageStep(1);
}

// Computes the place from the whole distance since the press, not from the last move, so rounding
// errors do not add up. If the thumb began at pixel 40 and the mouse went from 100 to 130, the
// thumb goes to 70, limited to the track.
void ScrollBarImpl::drag(wxPoint point) {
    if (skin.dragPixel < 0) return;
    const int moved = skin.along(point) - skin.along(pressed);
    const int end = skin.positionToPixel(skin.lastPosition());
    skin.dragPixel = std::clamp(skin.positionToPixel(positionAtPress) + moved, 0, end);
    bar.trackThumbPosition(skin.pixelToPosition(skin.dragPixel));
}

bool ScrollBarImpl::release() {
    repeat.Stop();
    // After the capture was lost there is nothing to release, hence the test.
    if (bar.HasCapture()) bar.ReleaseMouse();
    return std::exchange(skin.dragPixel, -1) >= 0;
}

ScrollBar::ScrollBar(wxWindow* parent, int orientation) {
    const long direction = orientation == wxVERTICAL ? wxVERTICAL : wxHORIZONTAL;
    if (themeMode() == ThemeMode::Native) {
        Create(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, direction);
        return;
    }
    // Created before the window, so that overridden methods called during creation already find
    // it.
    impl = std::make_unique<ScrollBarImpl>(*this, direction);
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    // Bypasses `wxScrollBar::Create`, so no native scroll bar exists, and the base class's
    // versions of the value methods must not be used while `impl` is set.
    wxControl::Create(parent, wxID_ANY, wxDefaultPosition, wxDefaultSize, direction | wxBORDER_NONE);
    const int thickness =
        wxSystemSettings::GetMetric(direction == wxVERTICAL ? wxSYS_VSCROLL_X : wxSYS_HSCROLL_Y, this);
    SetMinSize(direction == wxVERTICAL ? wxSize(thickness, wxDefaultCoord)
                                       : wxSize(wxDefaultCoord, thickness));
    bindEvents();
}

ScrollBar::~ScrollBar() = default;

void ScrollBar::bindEvents() {
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { impl->paint(); });
    const auto press = [this](wxMouseEvent& event) {
        if (!HasCapture()) impl->press(event.GetPosition());
        Refresh();
    };
    Bind(wxEVT_LEFT_DOWN, press);
    // The second of two quick clicks arrives as a double click; without this, it would not step.
    Bind(wxEVT_LEFT_DCLICK, press);
    const auto move = [this](wxMouseEvent& event) {
        impl->drag(event.GetPosition());
        Refresh();
    };
    Bind(wxEVT_MOTION, move);
    Bind(wxEVT_LEAVE_WINDOW, move);
    Bind(wxEVT_LEFT_UP, [this](wxMouseEvent&) {
        Refresh();
        if (!impl->release()) return;
        // A handler of the first event may destroy the bar, so the second is sent only if the bar
        // still exists.
        const quor::Guard self(this);
        send(wxEVT_SCROLL_THUMBRELEASE);
        if (self.isAlive()) send(wxEVT_SCROLL_CHANGED);
    });
    // The toolkit requires windows that capture the mouse to handle this event. The drag ends
    // without a release event, and the thumb stays where it is.
    Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) {
        impl->release();
        Refresh();
    });
}

void ScrollBar::SetScrollbar(int position, int thumbSize, int range, int pageSize, bool refresh) {
    if (!impl) return wxScrollBar::SetScrollbar(position, thumbSize, range, pageSize, refresh);
    // The position is taken as given, without the limits of `moveTo`, and no event is sent.
    if (impl->setValues(position, thumbSize, range, pageSize) && refresh) Refresh();
}

void ScrollBar::SetThumbPosition(int position) {
    if (!impl) return wxScrollBar::SetThumbPosition(position);
    if (!impl->moveTo(position)) return;
    Refresh();
    send(wxEVT_SCROLL_CHANGED);
}

// Unlike `SetThumbPosition`, this reports tracking only; the event for the final change follows
// when the mouse button is released.
void ScrollBar::trackThumbPosition(int position) {
    if (!impl->moveTo(position)) return;
    Refresh();
    send(wxEVT_SCROLL_THUMBTRACK);
}

int ScrollBar::GetThumbPosition() const {
    return impl ? impl->skin.position : wxScrollBar::GetThumbPosition();
}
int ScrollBar::GetThumbSize() const {
    return impl ? impl->thumbSize : wxScrollBar::GetThumbSize();
}
int ScrollBar::GetPageSize() const {
    return impl ? impl->skin.page : wxScrollBar::GetPageSize();
}
int ScrollBar::GetRange() const {
    return impl ? impl->range : wxScrollBar::GetRange();
}

bool ScrollBar::ScrollLines(int lines) {
    const int last = GetThumbPosition();
    SetThumbPosition(last + lines);
    // Compares positions after limiting, so scrolling further at the end returns false.
    return GetThumbPosition() != last;
}

// Sends a change event if the position changes, and then the line event, even at the end of the
// range. The guard is needed because a handler of the first may destroy the bar.
void ScrollBar::lineStep(int direction) {
    const quor::Guard self(this);
    SetThumbPosition(GetThumbPosition() + direction);
    if (self.isAlive()) send(direction < 0 ? wxEVT_SCROLL_LINEUP : wxEVT_SCROLL_LINEDOWN);
}

void ScrollBar::pageStep(int direction) {
    const quor::Guard self(this);
    // With a page of 20, a step back from 50 leads to 30.
    SetThumbPosition(GetThumbPosition() + direction * GetPageSize());
    if (self.isAlive()) send(direction < 0 ? wxEVT_SCROLL_PAGEUP : wxEVT_SCROLL_PAGEDOWN);
}

// Needs `impl` for the orientation, so it must not be called in native mode.
void ScrollBar::send(wxEventType type) {
    wxScrollEvent event(type, GetId(), GetThumbPosition(), impl->skin.orientation);
    event.SetEventObject(this);
    ProcessWindowEvent(event);
}

} // namespace qwx
