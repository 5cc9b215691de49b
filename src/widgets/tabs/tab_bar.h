#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <vector>

#include "widgets/dragging/drag_handler.h"
#include "widgets/tabs/tab_bar_layout.h"
#include "widgets/tabs/tab_bar_painter.h"
#include "widgets/windows/anim_timer.h"
#include "widgets/windows/panel.h"

namespace qwx {

/// Changes what a tab bar shows of its tabs.
class TabBarTransformer {
  public:
    virtual ~TabBarTransformer() = default;
    virtual quor::String tabLabel(const TabPage&, const quor::String& label) { return label; }
    virtual quor::String tabToolTip(const TabPage&, const quor::String& toolTip) { return toolTip; }
};

/// A row of tabs, one for each page of its owner, which shows the page of the current tab. The bar scrolls
/// tabs that don't fit, and the user may put them into another order. With the focus, the arrow keys go from
/// tab to tab.
///
/// Tabs belong to groups, of which one is shown. Each keeps its current tab and how far it was scrolled.
/// There is always the group "Ungrouped".
class TabBar : public Panel, public IDragHandler {
  public:
    explicit TabBar(wxWindow* parent);

    /// The current tab is another one; the page is empty when there is none.
    const PageSignal currentChanged;
    const PageSignal tabAdded;
    const PageSignal tabRemoved;
    /// The user wants the current tab to be closed, which is the owner's to do.
    const PageRequest closeRequested;
    const quor::Signal<> newTabRequested;
    const quor::Signal<> newGroupRequested;
    const quor::Signal<> manageGroupsRequested;

    /// Adds a tab to the current group, at the end for an index that it doesn't have. The current tab stays.
    void insertTab(const TabPage& page, const ClientTabInfo& info, int index);
    void addTab(const TabPage& page, const ClientTabInfo& info) { insertTab(page, info, -1); }
    /// After the current tab, the one that takes its place becomes current.
    void removeTab(const TabPage& page);

    /// Of the current group: the first one for a negative index, and the last one for an index past the end.
    void setCurrentTab(int index);
    /// -1 without a current tab.
    int currentIndex() const { return strip.group().indexOf(current); }
    TabPage currentPage() const { return current ? current->page : TabPage(); }
    /// In the current group; -1 when the page has no tab there.
    int indexOf(const TabPage& page) const { return strip.group().indexOf(page); }
    /// Changes to the page's group as well. False when the page has no tab.
    bool selectPage(const TabPage& page);
    /// Scrolls to the page's tab.
    void ensureVisible(const TabPage& page);

    /// The tabs of all groups, in their order.
    int tabCount() const;
    /// Empty when there is no such tab.
    TabPage pageAt(int index) const;
    /// That of a new tab when there is none.
    const ClientTabInfo& tabDescription(const TabPage& page) const;
    const ClientTabInfo& tabDescription(int index) const;
    void setTabDescription(int index, const ClientTabInfo& info);
    /// A hidden tab comes back at its place.
    void setTabHidden(const TabPage& page, bool hidden);
    /// True for a page without tab too.
    bool isTabHidden(const TabPage& page) const;

    /// With "Ungrouped", which is the first one.
    int groupCount() const { return static_cast<int>(groups.size()); }
    const TabGroup& groupAt(int index) const { return *groups.at(index); }
    const TabGroup& currentGroup() const { return strip.group(); }
    const TabGroup& addGroup(const quor::String& name);
    /// Does nothing when no group has that id.
    void selectGroup(const quor::Uuid& id);

    const TabBarOptions& options() const { return strip.options; }
    void setOptions(const TabBarOptions& options);
    /// Flat tabs in the colours of the window, for a bar that belongs to a frame.
    void setFramed(bool framed);
    /// Outlives the bar; null takes it away.
    void setTransformer(TabBarTransformer* transformer);

    bool SetFont(const wxFont& font) override;

    void dragStart(const DragInfo& info) override;
    void dragMove(const DragInfo& info) override;
    bool dragDrop(bool cancelled, const DragInfo& info) override;
    void dragEnd(bool notDropped, const DragInfo& info) override;
    void dragClick(const DragInfo&) override { isReleased = true; }

  private:
    TabItem* itemAt(int index) const;
    TabGroup* groupOf(const TabPage& page) const;
    void makeCurrent(TabItem* tab);
    void showGroup(TabGroup& group);

    void readText(TabItem& tab) const;
    quor::String toolTipAt(const TabBarLayout::Hit& hit) const;
    void updateHeight();
    void updateLayout();
    void relayout();

    void onKeyDown(wxKeyEvent& event);
    void onMouseDown(wxMouseEvent& event);
    void updateHover(const TabBarLayout::Hit& hit);
    void press(std::optional<TabBarButton> button);
    void run(TabBarButton button);
    void showWindowList();
    void showGroupMenu();
    void popUpBelow(TabBarButton button, wxMenu& menu);

    /// Goes on by itself while something moves.
    void repaint();
    void onTick();
    void scrollOn(double milliseconds);

    std::vector<std::unique_ptr<TabGroup>> groups;
    TabBarLayout strip;
    TabBarPainter painter;
    TabItem* current = nullptr;
    TabBarTransformer* transformer = nullptr;

    std::optional<TabBarButton> pressedButton;
    bool isTabPressed = false;
    bool isReleased = false; ///< the press ended as the user wanted
    int dragOrigin = 0;

    quor::RefCountedGuardedPtr<AnimTimer> timer; ///< held while something moves
    std::chrono::steady_clock::time_point lastTick;
    int scrollDirection = 0; ///< while a scroll button is held
    double scrollTime = 0;   ///< milliseconds since the last step
};

} // namespace qwx
