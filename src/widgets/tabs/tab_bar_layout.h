#pragma once

#include <array>
#include <functional>
#include <optional>

#include <wx/gdicmn.h>

#include "widgets/tabs/tab_item.h"

namespace qwx {

/// The buttons of a tab bar. Where two of them overlap, the later one gets the click.
enum class TabBarButton { NewTab, WindowList, Close, Group, ScrollLeft, ScrollRight };
constexpr std::array allTabBarButtons{TabBarButton::NewTab,     TabBarButton::WindowList,
                                      TabBarButton::Close,      TabBarButton::Group,
                                      TabBarButton::ScrollLeft, TabBarButton::ScrollRight};

/// The features of a tab bar.
struct TabBarOptions {
    bool reorderByDragging = true;
    bool closeButton = true;
    bool groupButton = true;
    bool newGroupEntry = true; ///< the entry in the group button's menu
    bool manageGroupsEntry = true;
    bool scrollButtons = true;
    bool windowListButton = true;
    bool newTabButton = false;
    bool labelWidths = true; ///< false if all tabs are equally wide

    /// Returns the options of a bar that has only tabs, in a fixed order.
    static TabBarOptions plain();
};

/// Places the buttons and tabs of a tab bar. Tabs glide to new places.
class TabBarLayout {
  public:
    /// Updates `text` and `textWidth` of a tab.
    using ReadText = std::function<void(TabItem& tab)>;

    TabBarLayout(TabGroup& group, ReadText readText);

    TabBarOptions options;
    bool framed = false;

    TabGroup& group() const { return *shown; }
    void setGroup(TabGroup& group) { shown = &group; }
    TabItem& button(TabBarButton id) { return buttons[static_cast<std::size_t>(id)]; }
    const TabItem& button(TabBarButton id) const { return buttons[static_cast<std::size_t>(id)]; }
    bool isOn(TabBarButton id) const;

    /// Places all buttons and tabs in a bar of this size.
    void resize(const wxSize& bar, int groupButtonWidth);
    /// Places the tabs. If `animated`, they glide to their places.
    void placeTabs(bool animated);
    void insert(std::unique_ptr<TabItem> tab, int index);

    /// Return where the area of the tabs begins and ends.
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

    /// Scrolls to the right for positive numbers.
    void scrollBy(int tabs);
    void scrollTo(const TabItem& tab);
    bool canScrollLeft() const { return shown->firstVisible > 0; }
    bool canScrollRight() const { return shown->firstVisible < largestFirstVisible; }

    /// Moves a tab with the pointer. It changes places with the tabs that it is dragged over.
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
