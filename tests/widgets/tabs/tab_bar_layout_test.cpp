/*
 * Checks the arithmetic of a tab bar's layout with plain numbers: tabs of known widths go into a
 * group, the layout gets a size, and the tests read back positions, scrolling and order. The
 * fixture's group is shared with the layout, so a test can change a tab in the group and then let
 * the layout place it. Positions and widths have a present value, now(), and one that they glide
 * to, target().
 */
#include "widgets/tabs/tab_bar_layout.h"

#include <string>

#include "support/ui_thread.h"

namespace {

/// A layout with tabs of given widths, and without buttons at first.
class TabBarLayouts : public UiThread {
  protected:
    TabBarLayouts() { layout.options = qwx::TabBarOptions::plain(); }

    /// Adds a tab. `width` is the width of the whole tab.
    void add(const char* name, int width) {
        auto tab = std::make_unique<qwx::TabItem>();
        tab->info.label = name;
        // The layout adds 11 pixels to the text of an unframed tab, so a tab of width 100 needs a
        // text of 89.
        tab->textWidth = width - 11;
        layout.insert(std::move(tab), static_cast<int>(group.tabs.size()));
    }
    void addFive() {
        for (const char* name : {"A", "B", "C", "D", "E"}) add(name, 100);
    }
    void resize(int width) { layout.resize({width, 24}, 24); }
    qwx::TabItem& tab(int index) { return *group.tabs[index]; }
    std::string order() const {
        std::string names;
        for (const auto& tab : group.tabs) names += tab->info.label.toUtf8();
        return names;
    }

    qwx::TabGroup group{"Group"};
    // Works on group, which must therefore be declared first. The empty callback leaves each tab's
    // textWidth as add() set it.
    qwx::TabBarLayout layout{group, [](qwx::TabItem&) {}};
};

TEST_F(TabBarLayouts, GiveTabsTheWidthThatTheirTextNeeds) {
    // Unframed tabs are 11 pixels wider than their text and framed ones 10, but within 10 to 190:
    // 500 + 11 is cut to 190, and -9 + 10 = 1 is raised to 10.
    for (const auto& [framed, text, width] :
         {std::tuple(false, 40, 51), {true, 40, 50}, {false, 179, 190}, {false, 500, 190}, {true, -9, 10}}) {
        group.tabs.clear();
        layout.framed = framed;
        add("A", text + 11);
        resize(1000);
        EXPECT_EQ(tab(0).width.now(), width) << text;
    }
    layout.framed = true;
    EXPECT_EQ(layout.rectOf(tab(0)), wxRect(0, -1, 10, 24));
    layout.framed = false;
    EXPECT_EQ(layout.rectOf(tab(0)), wxRect(0, 3, 9, 20));

    // Without label widths, the tabs share the room evenly. The tab left over from the loop and
    // the five new ones get 300 / 6 = 50 pixels each, so the last starts at 2 + 5 * 50 = 252.
    layout.options.labelWidths = false;
    addFive();
    resize(302); // 300 pixels for six tabs
    EXPECT_EQ(tab(5).x.now(), 252);
    EXPECT_EQ(tab(5).width.now(), 50);
}

TEST_F(TabBarLayouts, ScrollTabsThatDontFit) {
    addFive();
    resize(252);
    // Two tabs of 100 fit into this width. Scrolling therefore stops at index 3, where tabs 3 and
    // 4 are both in view, however far the call asks to go.
    layout.scrollBy(100);
    EXPECT_EQ(group.firstVisible, 3);
    EXPECT_FALSE(layout.canScrollRight());
    EXPECT_EQ(tab(3).x.target(), layout.areaStart());
    layout.scrollBy(-100);
    EXPECT_EQ(group.firstVisible, 0);
    EXPECT_FALSE(layout.canScrollLeft());

    layout.scrollTo(tab(3)); // there is room for the third and the fourth tab
    EXPECT_EQ(group.firstVisible, 2);
    layout.scrollTo(tab(1));
    EXPECT_EQ(group.firstVisible, 1);
    resize(1000);
    EXPECT_EQ(group.firstVisible, 0);
    resize(20); // narrower than a tab
    layout.scrollTo(tab(4));
    EXPECT_EQ(tab(4).x.target(), layout.areaStart());
}

TEST_F(TabBarLayouts, KeepTheButtonForANewTabBehindTheLastOne) {
    layout.options = {.newTabButton = true};
    add("A", 100);
    resize(400);
    const auto& newTab = layout.button(qwx::TabBarButton::NewTab);
    EXPECT_EQ(newTab.x.now(), layout.areaStart() + 100);
    // Four tabs leave no room behind the last one, so the button stops right in front of the one
    // for scrolling.
    for (const char* name : {"B", "C", "D"}) add(name, 100);
    const auto& scrollRight = layout.button(qwx::TabBarButton::ScrollRight);
    EXPECT_EQ(newTab.x.now() + newTab.width.now(), scrollRight.x.now());
    EXPECT_EQ(layout.hitTest({newTab.x.now() + 5, 10}).button, qwx::TabBarButton::NewTab);
    EXPECT_EQ(layout.hitTest({layout.areaStart() + 5, 10}).tab, &tab(0));
}

TEST_F(TabBarLayouts, GlideForAFifthOfASecond) {
    addFive();
    resize(600);
    tab(1).hidden = true;
    layout.placeTabs(true);
    EXPECT_TRUE(layout.isMoving());
    layout.advance(100);
    EXPECT_EQ(tab(1).width.now(), 29); // after half of the time, most of the width is gone
    // The next tab stays in touch with the shrinking one: 2 + 100 + 29 = 131.
    EXPECT_EQ(tab(2).x.now(), 131);
    layout.advance(100);
    EXPECT_EQ(tab(1).width.now(), 0);
    EXPECT_EQ(tab(2).x.now(), 102);
    EXPECT_FALSE(layout.isMoving());
}

TEST_F(TabBarLayouts, PushTabsAsideForTheDraggedOne) {
    const auto dragTo = [&](int x) {
        auto& tab = *group.current;
        tab.dragged = true;
        layout.drag(tab, x);
        return order();
    };
    addFive();
    resize(502);
    group.current = &tab(0);
    // The position is the dragged tab's left edge. It passes a neighbour after more than half of
    // that one's 100 pixels: 49 is too little, 51 is enough for B, and 151 for C.
    EXPECT_EQ(dragTo(2 + 49), "ABCDE");
    EXPECT_EQ(dragTo(2 + 51), "BACDE");
    EXPECT_EQ(dragTo(2 + 151), "BCADE");
    EXPECT_EQ(dragTo(1000), "BCDEA"); // moves at once, and the others keep their order
    EXPECT_EQ(group.current->x.now(), layout.areaEnd() - 100);
    EXPECT_EQ(dragTo(-1000), "ABCDE");
    EXPECT_EQ(group.current->x.now(), layout.areaStart());
    layout.endDragging();
    EXPECT_EQ(group.current->x.target(), layout.areaStart());
}

TEST_F(TabBarLayouts, DontLetTabsChangePlacesForEver) {
    add("A", 40);
    add("B", 180);
    resize(502);
    tab(0).dragged = true;
    // A reference to the tab itself, as index 0 belongs to B after the change.
    auto& dragged = tab(0);
    std::string last = order();
    int changes = 0;
    // A narrow tab passing a wide one is the hard case: when B has moved to the left, A still lies
    // over it, and a rule that looked only at the overlap could swap them back at the next pixel.
    for (int x = 2; x < 300; ++x) {
        layout.drag(dragged, x);
        // exchange() returns the former order, while the comparison reads the new one through
        // last, so each change counts once.
        changes += std::exchange(last, order()) != last;
    }
    EXPECT_EQ(last, "BA");
    EXPECT_EQ(changes, 1);
}

} // namespace
