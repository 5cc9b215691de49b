/*
 * Draws the tabs of the windows hidden at one edge and tells when the user has chosen one. The
 * tabs aren't stored: `tabs()` computes them from the windows' current entries, for painting as
 * well as for finding the tab under the pointer. Resting and pressing both end in `choose()`,
 * which activates the tab's entry and emits `chosen`. `hovered` is the entry under the pointer and
 * decides which tab is highlighted.
 */
#include "docking/dock_auto_hide_strip.h"

#include <algorithm>
#include <utility>

#include <wx/dcbuffer.h>

#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/theme.h"

namespace {

constexpr int restTime = 400; // milliseconds
constexpr int border = 2;     // between the tabs and the layout
constexpr int labelPadding = 3;
constexpr int labelIconGap = 4;
constexpr int groupGap = 4;

/// Returns the bitmap turned clockwise, for tabs that are read from top to bottom.
wxBitmap turned(const wxBitmap& bitmap) {
    // An image has no scale factor, so the bitmap's own is passed on. Otherwise the turned icon
    // would have the wrong size on scaled displays.
    return wxBitmap(bitmap.ConvertToImage().Rotate90(), -1, bitmap.GetScaleFactor());
}

} // namespace

DockAutoHideStrip::DockAutoHideStrip(wxWindow* parent, DockPosition side)
    : Panel(parent, wxBORDER_NONE, "DockAutoHideStrip"), side(side) {
    setFocusRule(qwx::FocusRule::Refuses);
    // `wxAutoBufferedPaintDC` requires this style.
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    SetMinSize(isUpright() ? wxSize(qwx::barHeight(), -1) : wxSize(-1, qwx::barHeight()));
    Hide();
    // The tab is looked up again when the time is over, because the tabs may have changed in the
    // meantime. Without a tab there, nothing happens.
    rest.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { choose(tabAt(ScreenToClient(wxGetMousePosition()))); });
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { onPaint(); });
    Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        event.Skip();
        Refresh();
    });
    for (const auto& type : {wxEVT_ENTER_WINDOW, wxEVT_MOTION}) Bind(type, &DockAutoHideStrip::onMove, this);
    Bind(wxEVT_LEFT_DOWN, &DockAutoHideStrip::onPress, this);
    // The second of two quick clicks arrives as a double click, not as another press.
    Bind(wxEVT_LEFT_DCLICK, &DockAutoHideStrip::onPress, this);
    Bind(wxEVT_LEAVE_WINDOW, [this](wxMouseEvent&) { hover(nullptr); });
}

void DockAutoHideStrip::setWindows(Windows newWindows) {
    windows = std::move(newWindows);
    // The windows must exist at this point. They may be destroyed later, which is why `tabs()`
    // checks each pointer.
    Show(std::ranges::any_of(windows,
                             [](const auto& window) { return window->windows().visibleCount() > 0; }));
    Refresh();
}

// Tabs

int DockAutoHideStrip::lengthOf(const DockedWindowInfo& info) const {
    const int iconWidth = info.icon.bitmapSize(this).x;
    // A title of 40 with an icon of 16 gives 40 + 6 + 16 + 4 = 66; without the icon it is 46.
    return GetTextExtent(info.title).x + 2 * labelPadding + (iconWidth > 0 ? iconWidth + labelIconGap : 0);
}

/// Returns the tabs. Neighbours share a border. The last tabs are cut if there isn't enough room.
std::vector<DockAutoHideStrip::Tab> DockAutoHideStrip::tabs() const {
    std::vector<Tab> all;
    const wxSize size = GetClientSize();
    const int whole = isUpright() ? size.y : size.x;
    const int breadth = (isUpright() ? size.x : size.y) - border;
    // At the right and bottom edges the layout lies before the strip, so the border comes first
    // there.
    const int start = side == DockRight || side == DockBottom ? border : 0;
    int position = 0;
    for (const auto& window : windows) {
        if (!window || window->windows().visibleCount() == 0) continue;
        for (const auto& info : window->windows().infos()) {
            if (info->hidden) continue;
            // In a strip of 100, two neighbours of 66 start at 0 and 65, and the second is cut to
            // 35. Once the room is used up, the length is 0 and the tab can't be hit.
            const int length = std::clamp(whole - position, 0, lengthOf(*info));
            const wxRect area = isUpright() ? wxRect(start, position, breadth, length)
                                            : wxRect(position, start, length, breadth);
            all.push_back({window.get(), info, area});
            position += std::max(length - 1, 0);
        }
        position += groupGap;
    }
    return all;
}

DockAutoHideStrip::Tab DockAutoHideStrip::tabAt(const wxPoint& position) const {
    for (const auto& tab : tabs()) {
        if (tab.area.Contains(position)) return tab;
    }
    return {};
}

DockedWindow* DockAutoHideStrip::windowAt(const wxPoint& screenPosition) const {
    // A hidden strip covers nothing on the screen, so it must not report a tab.
    return IsShown() ? tabAt(ScreenToClient(screenPosition)).window : nullptr;
}

// Painting

void DockAutoHideStrip::onPaint() {
    wxAutoBufferedPaintDC dc(this);
    dc.SetBackground(GetBackgroundColour());
    dc.Clear();
    dc.SetFont(GetFont());
    dc.SetTextForeground(GetForegroundColour());
    dc.SetPen(qwx::systemColour(wxSYS_COLOUR_BTNSHADOW));
    for (const auto& tab : tabs()) drawTab(dc, tab);
}

void DockAutoHideStrip::drawTab(wxDC& dc, const Tab& tab) const {
    const wxRect area = tab.area;
    const wxBrush highlight(qwx::systemColour(wxSYS_COLOUR_BTNSHADOW));
    dc.SetBrush(tab.info == hovered ? highlight : *wxTRANSPARENT_BRUSH);
    // One side of the rectangle lies outside of the strip, so that the tab looks open there.
    dc.DrawRectangle(area.GetPosition() + towards(side, {1, 1}), area.GetSize());

    // A tab at the end may be shorter than its icon and title, which must not run beyond it.
    const wxDCClipper clip(dc, area);
    const wxSize iconSize = tab.info->icon.bitmapSize(this);
    const int textStart = labelPadding + (iconSize.x > 0 ? iconSize.x + labelIconGap : 0);
    const wxBitmap icon = tab.info->icon.getBitmap(this);
    if (isUpright()) {
        if (icon.IsOk()) {
            // The turned icon is as wide as it was high, so `iconSize.y` centres it.
            dc.DrawBitmap(turned(icon), area.x + (area.width - iconSize.y) / 2, area.y + labelPadding, true);
        }
        // Text turned by 270 degrees runs downwards and extends to the left of its starting point.
        // With a breadth of 20 and a character height of 14, it starts at 17 and reaches back to
        // 3.
        const int right = area.x + (area.width + dc.GetCharHeight()) / 2;
        dc.DrawRotatedText(tab.info->title, right, area.y + textStart, 270);
    } else {
        if (icon.IsOk()) {
            dc.DrawBitmap(icon, area.x + labelPadding, area.y + (area.height - iconSize.y) / 2, true);
        }
        dc.DrawText(tab.info->title, area.x + textStart, area.y + (area.height - dc.GetCharHeight()) / 2);
    }
}

// The mouse

void DockAutoHideStrip::hover(const DockedWindowInfoPtr& info) {
    if (!info) rest.Stop();
    // Repaints only when the pointer has reached another tab or left the tabs, not at each
    // movement.
    if (std::exchange(hovered, info) != info) Refresh();
}

void DockAutoHideStrip::onMove(wxMouseEvent& event) {
    hover(tabAt(event.GetPosition()).info);
    // Each movement over a tab starts the time anew, so the tab is chosen only after the pointer
    // has stood still for 400 milliseconds.
    if (hovered) rest.StartOnce(restTime);
}

void DockAutoHideStrip::onPress(wxMouseEvent& event) {
    const Tab pressed = tabAt(event.GetPosition());
    choose(pressed);
    // The focus follows after `chosen` has been emitted, when the window has had its chance to
    // slide out. Resting on a tab doesn't move the focus.
    if (pressed.window) pressed.window->setFocus();
}

void DockAutoHideStrip::choose(const Tab& tab) {
    // Otherwise a wait begun before a click would choose the tab a second time.
    rest.Stop();
    if (!tab.window) return;
    // One docked window can have several tabs, so the right entry is activated before the
    // receivers of `chosen` show the window.
    tab.window->activateInfo(tab.info.get());
    chosen.emit(*tab.window);
}
