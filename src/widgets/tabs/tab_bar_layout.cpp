/*
 * Computes where the buttons and the tabs of one group stand, and finds what lies under a point.
 * Resizing sets the fixed buttons first, since they bound the area that placeTabs then divides
 * among the tabs. Inserting, scrolling and dragging change the order or the first visible tab and
 * call placeTabs again, which gives the tabs new targets. The lengths glide there as advance is
 * called, so decisions about layout use targets, while hit tests use the present positions.
 */
#include "widgets/tabs/tab_bar_layout.h"

#include <algorithm>

namespace qwx {

namespace {

constexpr int smallestTabWidth = 10;
constexpr int largestTabWidth = 190;
constexpr int padding = 4;
constexpr double moveTime = 200; // milliseconds

constexpr auto menuArrow = "m 4,6 4,4 4,-4 z";
constexpr auto cross =
    "M 4.7089844,3.2949219 3.2929688,4.7050781 6.5878906,8 3.2929688,11.291016 4.7089844,12.707031 "
    "8,9.4121094 11.294922,12.707031 12.705078,11.291016 9.4140625,8 12.705078,4.7050781 "
    "11.294922,3.2949219 8,6.5859375 Z";

const char* iconPath(TabBarButton id) {
    switch (id) {
        case TabBarButton::NewTab:
            return "M 7,3 H 9 V 7 H 13 V 9 H 9 V 13 H 7 V 9 H 3 V 7 H 7 Z";
        case TabBarButton::WindowList:
        case TabBarButton::Group:
            return menuArrow;
        case TabBarButton::Close:
            return cross;
        case TabBarButton::ScrollLeft:
            return "M 10,12 10,4 6,8 Z";
        case TabBarButton::ScrollRight:
            return "M 6,12 10,8 6,4 Z";
    }
    return "";
}

// The place where the item will come to rest, which does not depend on how far it has glided.
int end(const GlidingLength& x, const GlidingLength& width) {
    return x.target() + width.target();
}

void place(GlidingLength& length, int target, bool animated) {
    if (animated) {
        length.glideTo(target);
    } else {
        length.jumpTo(target);
    }
}

} // namespace

// The members that are not named here keep their default values.
TabBarOptions TabBarOptions::plain() {
    return {.reorderByDragging = false,
            .closeButton = false,
            .groupButton = false,
            .newGroupEntry = false,
            .manageGroupsEntry = false,
            .scrollButtons = false,
            .windowListButton = false};
}

TabBarLayout::TabBarLayout(TabGroup& group, ReadText readText)
    : shown(&group), readText(std::move(readText)) {
    for (const auto id : allTabBarButtons) {
        auto& item = button(id);
        item.info.icon = svgIcon(iconPath(id));
        // An icon of 16 pixels gives a button of 20. The group button's width is replaced in
        // resize.
        item.width.jumpTo(item.info.icon.bitmapSize().x + padding);
    }
    auto& groupButton = button(TabBarButton::Group);
    groupButton.info.iconOnRight = true;
    groupButton.darker = true;
}

bool TabBarLayout::isOn(TabBarButton id) const {
    switch (id) {
        case TabBarButton::NewTab:
            return options.newTabButton;
        case TabBarButton::WindowList:
            return options.windowListButton;
        case TabBarButton::Close:
            return options.closeButton;
        case TabBarButton::Group:
            return options.groupButton;
        case TabBarButton::ScrollLeft:
        case TabBarButton::ScrollRight:
            return options.scrollButtons;
    }
    return false;
}

// Has to run after a change of the options, too, as buttons that are off take no room. Everything
// jumps, so that the tabs do not lag behind while the window is resized.
void TabBarLayout::resize(const wxSize& bar, int groupButtonWidth) {
    size = bar;
    const int margin = framed ? 0 : 2;
    auto& groupButton = button(TabBarButton::Group);
    groupButton.x.jumpTo(margin);
    groupButton.width.jumpTo(groupButtonWidth);
    button(TabBarButton::ScrollLeft)
        .x.jumpTo(options.groupButton ? end(groupButton.x, groupButton.width) : 0);

    // Goes from the right edge to the left. With a width of 300, a margin of 2 and four buttons of
    // 20, they start at 278, 258, 238 and 218. The last value also limits how far the new-tab
    // button may follow the tabs.
    int right = size.x - margin;
    for (const auto id :
         {TabBarButton::Close, TabBarButton::WindowList, TabBarButton::ScrollRight, TabBarButton::NewTab}) {
        if (!isOn(id)) continue;
        right -= button(id).width.now();
        button(id).x.jumpTo(right);
    }
    newTabLimit = right;
    placeTabs(false);
}

int TabBarLayout::areaStart() const {
    // The scroll button stands to the right of the group button, so it is asked first.
    for (const auto id : {TabBarButton::ScrollLeft, TabBarButton::Group}) {
        if (isOn(id)) return end(button(id).x, button(id).width);
    }
    return framed ? 0 : 2;
}

int TabBarLayout::areaEnd() const {
    for (const auto id : {TabBarButton::NewTab, TabBarButton::ScrollRight, TabBarButton::WindowList}) {
        if (isOn(id)) return button(id).x.now();
    }
    return size.x;
}

/// Returns how far the tabs may reach. The button for a new tab is no limit, as it moves with the last tab.
int TabBarLayout::tabLimit() const {
    return options.newTabButton ? newTabLimit : areaEnd();
}

int TabBarLayout::naturalWidth(const TabItem& tab) const {
    const int icon = tab.info.icon.bitmapSize().x;
    // An unframed tab with a text of 60 and an icon of 16 gets 60 + 18 + 8 + 1 + 2 = 89 pixels.
    // Long labels are cut off at the largest width.
    const int width = tab.textWidth + (icon > 0 ? icon + 2 : 0) + 2 * padding + (framed ? 0 : 1) + 2;
    return std::clamp(width, smallestTabWidth, largestTabWidth);
}

// Counts from the last tab back while whole tabs fit. With room for 300 pixels and four tabs of
// 100, the last three fit, so index 1 is the largest first visible one. At least one tab remains
// in view, and an empty group gives 0.
void TabBarLayout::updateScrollRange() {
    const int count = static_cast<int>(shown->tabs.size());
    int index = count;
    int left = room();
    while (index > 0 && (left -= naturalWidth(*shown->tabs[index - 1])) >= 0) --index;
    largestFirstVisible = std::clamp(index, 0, std::max(0, count - 1));
    shown->firstVisible = std::clamp(shown->firstVisible, 0, largestFirstVisible);
}

int TabBarLayout::scrolledWidth() const {
    int width = 0;
    // Equal widths are never scrolled, so the sum stays 0. The index is within the tabs because
    // updateScrollRange has limited it.
    for (int index = 0; options.labelWidths && index < shown->firstVisible; ++index) {
        const auto& tab = *shown->tabs[index];
        if (!tab.hidden) width += naturalWidth(tab);
    }
    return width;
}

// The order matters: the texts give the widths, these give the scroll range, and this gives the
// start position.
void TabBarLayout::placeTabs(bool animated) {
    for (const auto& tab : shown->tabs) readText(*tab);
    updateScrollRange();
    const double share = double(room()) / std::max<std::size_t>(1, shown->tabs.size());
    const double equalWidth = std::clamp<double>(share, smallestTabWidth, largestTabWidth);
    double position = areaStart() - scrolledWidth();
    for (const auto& tab : shown->tabs) {
        const double width = tab->hidden ? 0 : options.labelWidths ? naturalWidth(*tab) : equalWidth;
        // The exact position is summed up and both edges are cut to whole pixels, so no gaps
        // arise. Widths of 42.86 from 0 on give edges at 0, 42, 85 and 128, and thus tabs of 42,
        // 43 and 43 pixels.
        const int left = static_cast<int>(position);
        position += width;
        // A dragged tab follows the mouse, but its slot is still counted, which leaves a gap for
        // it among the others.
        if (!tab->dragged) place(tab->x, left, animated);
        place(tab->width, static_cast<int>(position) - left, animated);
    }
    if (options.newTabButton) {
        // The button follows the last tab until it reaches its place beside the fixed buttons.
        const int afterTabs = std::min(static_cast<int>(position), newTabLimit);
        button(TabBarButton::NewTab).x.jumpTo(std::max(areaStart(), afterTabs));
    }
}

void TabBarLayout::insert(std::unique_ptr<TabItem> tab, int index) {
    const auto& tabs = shown->tabs;
    // The tab starts narrow at its left neighbour's end and then grows, while the tabs after it
    // glide aside.
    tab->x.jumpTo(index > 0 ? end(tabs[index - 1]->x, tabs[index - 1]->width) : areaStart());
    tab->width.jumpTo(smallestTabWidth);
    shown->tabs.insert(tabs.begin() + index, std::move(tab));
    placeTabs(true);
}

bool TabBarLayout::isInArea(const TabItem& tab) const {
    const int x = tab.x.now();
    const int width = tab.width.now();
    // Hidden tabs have shrunk to width 0 and do not count.
    return width > 0 && x + width >= areaStart() && x <= areaEnd();
}

wxRect TabBarLayout::rectOf(const TabItem& item) const {
    if (framed) return {item.x.now(), -1, item.width.now(), size.y};
    return {item.x.now(), 3, item.width.now() - 1, size.y - 4};
}

TabBarLayout::Hit TabBarLayout::hitTest(const wxPoint& position) {
    Hit hit;
    for (const auto id : allTabBarButtons) {
        if (isOn(id) && rectOf(button(id)).Contains(position)) hit.button = id;
    }
    // Buttons win over tabs, and the parts of scrolled tabs outside the area cannot be hit.
    if (hit.button || position.x < areaStart() || position.x > areaEnd()) return hit;
    const auto found =
        std::ranges::find_if(shown->tabs, [&](const auto& tab) { return rectOf(*tab).Contains(position); });
    if (found != shown->tabs.end()) hit.tab = found->get();
    return hit;
}

void TabBarLayout::scrollBy(int tabs) {
    // May leave the valid range for a moment; placeTabs limits it before it is used.
    shown->firstVisible += tabs;
    placeTabs(true);
}

void TabBarLayout::scrollTo(const TabItem& tab) {
    const int index = shown->indexOf(&tab);
    if (tab.x.target() < areaStart()) {
        shown->firstVisible = index;
    } else if (end(tab.x, tab.width) > tabLimit()) {
        // Scrolls no further than needed: the tab takes its width, and neighbours to its left are
        // added while they fit. With room for 300, a tab of 100 and neighbours of 120 and 90, only
        // the nearer one still fits.
        int first = index;
        int left = room() - tab.width.target();
        while (first > 0 && (left -= naturalWidth(*shown->tabs[first - 1])) >= 0) --first;
        shown->firstVisible = first;
    }
    placeTabs(true);
}

/// True if the dragged tab is far enough over the other tab to change places without changing back at once.
bool TabBarLayout::isPushedAside(const TabItem& other, const TabItem& dragged, bool isRightOfIt) const {
    // Say the dragged tab is 50 wide and the other, to its right, rests at 100 to 200. They change
    // places once the middle reaches 150; the other then rests at 50 to 150, so the middle is no
    // longer over it.
    const int middle = dragged.x.now() + dragged.width.now() / 2;
    if (middle < other.x.target() || middle >= end(other.x, other.width)) return false;
    const int width = dragged.width.target();
    return isRightOfIt ? middle >= end(other.x, other.width) - width : middle < other.x.target() + width;
}

void TabBarLayout::drag(TabItem& tab, int x) {
    // The left limit is applied last, so it wins if the tab is wider than the area.
    tab.x.drag(std::max(areaStart(), std::min(x, areaEnd() - tab.width.now())));
    auto& tabs = shown->tabs;
    const int from = shown->indexOf(&tab);
    for (int to = 0; to < static_cast<int>(tabs.size()); ++to) {
        if (to == from || !isPushedAside(*tabs[to], tab, to > from)) continue;
        const auto first = tabs.begin() + std::min(from, to);
        const auto last = tabs.begin() + std::max(from, to) + 1;
        // Moves one tab and keeps the order of the rest. Among A B C D, moving B to index 3 gives
        // A C D B, and moving D to index 1 gives A D B C.
        std::rotate(first, to > from ? first + 1 : last - 1, last);
        placeTabs(true);
        // The indexes are outdated after a change, so further ones wait for the next mouse
        // movement.
        return;
    }
}

void TabBarLayout::endDragging() {
    // Once the flag is cleared, placeTabs includes the tab again and lets it glide into its slot.
    for (const auto& tab : shown->tabs) tab->dragged = false;
    placeTabs(true);
}

bool TabBarLayout::isMoving() const {
    const auto moves = [](const TabItem& item) {
        return item.hover.isFading() || item.x.isMoving() || item.width.isMoving();
    };
    return std::ranges::any_of(buttons, moves) ||
           std::ranges::any_of(shown->tabs, [&](const auto& tab) { return moves(*tab); });
}

void TabBarLayout::advance(double milliseconds) {
    // A part of the whole movement: 50 ms advance it by a quarter.
    const double share = milliseconds / moveTime;
    // Buttons only fade, as this class moves them by jumps.
    for (auto& item : buttons) item.hover.advance(share);
    for (const auto& tab : shown->tabs) {
        tab->hover.advance(share);
        tab->x.advance(share);
        tab->width.advance(share);
    }
}

} // namespace qwx
