#pragma once

#include <array>
#include <functional>
#include <optional>

#include <wx/gdicmn.h>

#include "widgets/tabs/tab_item.h"

namespace qwx {

/// The buttons of a tab bar. Where they overlap, the later one gets the click.
enum class TabBarButton { NewTab, WindowList, Close, Group, ScrollLeft, ScrollRight };
constexpr std::array allTabBarButtons{TabBarButton::NewTab,     TabBarButton::WindowList,
                                      TabBarButton::Close,      TabBarButton::Group,
                                      TabBarButton::ScrollLeft, TabBarButton::ScrollRight};

/// What a tab bar offers.
struct TabBarOptions {
    bool reorderByDragging = true;
    bool closeButton = true;
    bool groupButton = true;
    bool newGroupEntry = true; ///< in the group button's menu
    bool manageGroupsEntry = true;
    bool scrollButtons = true;
    bool windowListButton = true;
    bool newTabButton = false;
    bool labelWidths = true; ///< each tab is as wide as its label needs; otherwise all are equal

    /// Tabs and nothing else.
    static TabBarOptions plain();
};

/// Where the buttons and tabs of a tab bar stand: it scrolls tabs that don't fit, and lets them glide to new
/// places.
class TabBarLayout {
  public:
    /// Brings `text` and `textWidth` of a tab up to date.
    using ReadText = std::function<void(TabItem& tab)>;

    TabBarLayout(TabGroup& group, ReadText readText);

    TabBarOptions options;
    bool framed = false;

    TabGroup& group() const { return *shown; }
    void setGroup(TabGroup& group) { shown = &group; }
    TabItem& button(TabBarButton id) { return buttons[static_cast<std::size_t>(id)]; }
    const TabItem& button(TabBarButton id) const { return buttons[static_cast<std::size_t>(id)]; }
    bool isOn(TabBarButton id) const;

    /// Places everything for another size of the bar, or after other changes than those of tabs.
    void resize(const wxSize& bar, int groupButtonWidth);
    /// Places the tabs; they glide when it is animated.
    void placeTabs(bool animated);
    /// Puts a new tab between its neighbours, from where it grows.
    void insert(std::unique_ptr<TabItem> tab, int index);

    /// The tabs stand between these two.
    int areaStart() const;
    int areaEnd() const;
    wxRect area() const { return {areaStart(), 0, areaEnd() - areaStart() + 1, size.y}; }
    bool isInArea(const TabItem& tab) const;
    wxRect rectOf(const TabItem& item) const;

    struct Hit {
        TabItem* tab = nullptr;
        std::optional<TabBarButton> button;
    };
    Hit hitTest(const wxPoint& position);

    /// Positive numbers scroll to the tabs on the right.
    void scrollBy(int tabs);
    void scrollTo(const TabItem& tab);
    bool canScrollLeft() const { return shown->firstVisible > 0; }
    bool canScrollRight() const { return shown->firstVisible < largestFirstVisible; }

    /// The dragged tab follows the pointer and pushes others aside.
    void drag(TabItem& tab, int x);
    void endDragging();

    bool isMoving() const;
    void advance(double milliseconds);

  private:
    int tabLimit() const;
    int room() const { return tabLimit() - areaStart(); }
    int naturalWidth(const TabItem& tab) const;
    void updateScrollRange();
    int scrolledWidth() const;
    bool isPushedAside(const TabItem& other, const TabItem& dragged, bool isRightOfIt) const;

    TabGroup* shown;
    const ReadText readText;
    std::array<TabItem, allTabBarButtons.size()> buttons;
    wxSize size;
    int newTabLimit = 0;
    int largestFirstVisible = 0;
};

} // namespace qwx
