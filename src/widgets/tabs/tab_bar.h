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

/// Changes the texts that a tab bar shows.
class TabBarTransformer {
  public:
    virtual ~TabBarTransformer() = default;
    virtual quor::String tabLabel(const TabPage&, const quor::String& label) { return label; }
    virtual quor::String tabToolTip(const TabPage&, const quor::String& toolTip) { return toolTip; }
};

/// A row of tabs, one for each page of the bar's owner. The owner shows the page of the current tab.
///
/// Tabs belong to groups, of which one is shown. There is always the group "Ungrouped".
class TabBar : public Panel, public IDragHandler {
  public:
    explicit TabBar(wxWindow* parent);

    /// Emitted when the current tab changes. The page is empty if there is none.
    const PageSignal currentChanged;
    const PageSignal tabAdded;
    const PageSignal tabRemoved;
    /// Emitted when the user wants to close the current tab. The owner has to remove it.
    const PageRequest closeRequested;
    const quor::Signal<> newTabRequested;
    const quor::Signal<> newGroupRequested;
    const quor::Signal<> manageGroupsRequested;

    /// Adds a tab to the current group. If the index is negative or too large, the tab is added at the end.
    /// The current tab stays the same.
    void insertTab(const TabPage& page, const ClientTabInfo& info, int index);
    void addTab(const TabPage& page, const ClientTabInfo& info) { insertTab(page, info, -1); }
    /// Removes the page's tab. If it was current, the tab that takes its place becomes current.
    void removeTab(const TabPage& page);

    /// Makes a tab of the current group current. The index is limited to the group's tabs.
    void setCurrentTab(int index);
    /// The index in the current group; -1 without a current tab.
    int currentIndex() const { return strip.group().indexOf(current); }
    TabPage currentPage() const { return current ? current->page : TabPage(); }
    /// The index in the current group; -1 if the page has no tab there.
    int indexOf(const TabPage& page) const { return strip.group().indexOf(page); }
    /// Makes the page's tab current, and shows its group. Returns false if the page has no tab.
    bool selectPage(const TabPage& page);
    /// Shows the page's group, and scrolls to the page's tab.
    void ensureVisible(const TabPage& page);

    /// The number of tabs in all groups. Indexes of the following functions count through all groups.
    int tabCount() const;
    /// Returns the page of a tab; empty if there is no such tab.
    TabPage pageAt(int index) const;
    /// Returns the description of a tab, or an empty description if there is no such tab.
    const ClientTabInfo& tabDescription(const TabPage& page) const;
    const ClientTabInfo& tabDescription(int index) const;
    void setTabDescription(int index, const ClientTabInfo& info);
    /// Hides or shows a tab, which keeps its place.
    void setTabHidden(const TabPage& page, bool hidden);
    /// True if the page's tab is hidden, or the page has none.
    bool isTabHidden(const TabPage& page) const;

    /// The number of groups, including "Ungrouped", which is the first one.
    int groupCount() const { return static_cast<int>(groups.size()); }
    const TabGroup& groupAt(int index) const { return *groups.at(index); }
    const TabGroup& currentGroup() const { return strip.group(); }
    const TabGroup& addGroup(const quor::String& name);
    /// Shows a group. Does nothing if no group has that id.
    void selectGroup(const quor::Uuid& id);

    const TabBarOptions& options() const { return strip.options; }
    void setOptions(const TabBarOptions& options);
    /// Decides whether tabs are flat or shaded.
    void setFramed(bool framed);
    /// Sets an object that changes the bar's texts. It must outlive the bar; null removes it.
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

    /// Repaints the bar, and keeps repainting while something moves.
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
    bool isReleased = false; ///< true if the press ended without being cancelled
    int dragOrigin = 0;

    quor::RefCountedGuardedPtr<AnimTimer> timer; ///< set only while something moves
    std::chrono::steady_clock::time_point lastTick;
    int scrollDirection = 0; ///< the direction of the scroll button that is held, or 0
    double scrollTime = 0;   ///< milliseconds since the last step
};

} // namespace qwx
