/*
 * Drives a real tab bar in a window with mouse and keys and checks which page is current, what the
 * bar reports and how it looks. The fixture writes the bar's signals into heard as short texts, so
 * that a test can compare both their content and their order. Tests usually start with addFour(),
 * which adds the pages A to D, makes A current, waits for the tabs to come to rest and forgets
 * what was heard until then. Mouse positions are computed from the bar's size and the text width,
 * so they hold only while the tabs stand still and aren't scrolled.
 */
#include "widgets/tabs/tab_bar.h"

#include <string>
#include <vector>

#include <wx/stopwatch.h>

#include "support/window_test.h"
#include "widgets/windows/app.h"

namespace {

using Names = std::vector<std::string>;

class TabBars : public WindowTest {
  protected:
    TabBars() {
        bar->SetSize(0, 0, 500, 24);
        bar->currentChanged.page.connect(
            [this](const qwx::TabPage& page) { heard.push_back("page " + nameOf(page)); });
        bar->currentChanged.window.connect(
            [this](wxWindow* page) { heard.push_back("window " + nameOf(page)); });
        bar->tabRemoved.page.connect(
            [this](const qwx::TabPage& page) { heard.push_back("removed " + nameOf(page)); });
        bar->closeRequested.window.connect(
            [this](wxWindow* page) { heard.push_back("close " + nameOf(page)); });
    }

    // When no tab is left, the bar reports a page without a window, which reads as "none" here.
    // The slots for window signals pass plain pointers, null included, which become a TabPage on
    // the way.
    static std::string nameOf(const qwx::TabPage& page) {
        return page.window() ? quor::String(page.window()->GetName()).toUtf8() : "none";
    }
    qwx::TabPage add(const char* name) {
        auto* page = new wxWindow(area, wxID_ANY, {}, {}, 0, quor::String(name));
        // The dashes make the labels long enough that four tabs don't fit into the narrow bar of
        // the scrolling tests.
        bar->addTab(page, {.label = quor::String(name) + "-----------"});
        return page;
    }
    void addFour() {
        for (const char* name : {"A", "B", "C", "D"}) pages.push_back(add(name));
        bar->setCurrentTab(0);
        settle();
        finishMoving();
        heard.clear();
    }
    /// Waits until the tabs have stopped moving.
    void finishMoving() {
        // Tabs glide for 200 milliseconds, so 250 are enough for them to arrive. The event loop
        // has to run meanwhile, as a plain sleep would stop the movement too.
        const wxStopWatch watch;
        ASSERT_TRUE(runUntil([&] { return watch.Time() > 250; }));
    }
    Names order() const {
        Names names;
        for (int index = 0; index < bar->tabCount(); ++index) names.push_back(nameOf(bar->pageAt(index)));
        return names;
    }
    /// Positions of tabs and buttons. All tabs must have the same width.
    wxPoint middleOf(int tab) const { return {tabStart() + tab * tabWidth() + tabWidth() / 2, 12}; }
    // For a bar 24 pixels high, the first tab starts at 2 + 24 + 20 = 46.
    int tabStart() const { return 2 + bar->GetClientSize().y + 20; }
    // The layout adds the same 11 pixels to the text of each unframed tab.
    int tabWidth() const { return bar->GetTextExtent(L"A-----------").x + 11; }
    // Buttons at the right end are 20 pixels wide and end 2 pixels before the edge. Their middles
    // are thus 12, 32 and 52 pixels away from it: close, the menu of tabs, and scroll right.
    wxPoint closeButton() const { return {bar->GetClientSize().x - 12, 12}; }

    qwx::Panel* const area = new qwx::Panel(frame);
    qwx::TabBar* const bar = new qwx::TabBar(area);
    // In the order in which they were added. It doesn't follow the bar when tabs are dragged or
    // removed, so pages[0] stays page A.
    std::vector<qwx::TabPage> pages;
    Names heard;
};

TEST_F(TabBars, KeepTheCurrentTabWhenOthersGo) {
    addFour();
    bar->setCurrentTab(2);
    EXPECT_EQ(heard, (Names{"page C", "window C"}));
    heard.clear();
    // Selecting the current tab again is silent. So is the shift of its index from 2 to 1 when A
    // goes, since the page stays the same.
    bar->setCurrentTab(2);
    bar->removeTab(pages[0]);
    EXPECT_EQ(heard, Names{"removed A"});
    EXPECT_EQ(bar->currentPage(), pages[2]);

    heard.clear();
    bar->removeTab(pages[2]);
    // The tab behind the removed one takes over, and listeners hear of the new current page before
    // they hear of the removal.
    EXPECT_EQ(heard, (Names{"page D", "window D", "removed C"}));
    bar->removeTab(pages[3]);
    // Nothing stands behind D, so the tab in front of it becomes current.
    EXPECT_EQ(bar->currentPage(), pages[1]);
    heard.clear();
    bar->removeTab(pages[1]);
    EXPECT_EQ(heard, (Names{"page none", "window none", "removed B"}));
    EXPECT_EQ(bar->currentIndex(), -1);
}

TEST_F(TabBars, RememberTheCurrentTabOfEachGroup) {
    addFour();
    bar->setCurrentTab(1);
    const auto first = bar->currentGroup().id;
    const auto second = bar->addGroup("Second").id;
    bar->selectGroup(second);
    // A new group has no tabs, and so no current one.
    EXPECT_EQ(bar->currentIndex(), -1);
    const auto other = add("E");
    add("F");
    bar->setCurrentTab(1);
    bar->selectGroup(first);
    EXPECT_EQ(bar->currentPage(), pages[1]);
    // Counts the tabs of both groups, four and two, though the first group is selected.
    EXPECT_EQ(bar->tabCount(), 6);

    heard.clear();
    // The page is in the other group, so the bar changes the group as well. Listeners hear only of
    // E, and of no page in between.
    EXPECT_TRUE(bar->selectPage(other));
    EXPECT_EQ(heard, (Names{"page E", "window E"}));
    EXPECT_EQ(bar->currentGroup().id, second);
    EXPECT_FALSE(bar->selectPage(frame));
    // An id that belongs to neither group leaves the selection as it is.
    bar->selectGroup(quor::Uuid());
    EXPECT_EQ(bar->currentGroup().id, second);
    // A window that has no tab counts as hidden.
    EXPECT_TRUE(bar->isTabHidden(frame));
}

TEST_F(TabBars, SelectAndReorderTabsWithTheMouse) {
    addFour();
    click(*bar, middleOf(1));
    EXPECT_EQ(bar->currentPage(), pages[1]);

    holdMouse(*bar, middleOf(0), middleOf(0));
    finishMoving(); // after that time, the press can become a drag
    // The pointer moves by a tab's width and 10 pixels in all. With tabs of 100 that is 110: past
    // the middle of B at 50, but short of the middle of C at 150, so A changes places with B
    // alone.
    moveMouse(*bar, middleOf(1) - wxPoint(10, 0));
    moveMouse(*bar, middleOf(1));
    moveMouse(*bar, middleOf(1) + wxPoint(10, 0));
    releaseMouse();
    finishMoving();
    EXPECT_EQ(order(), (Names{"B", "A", "C", "D"}));
    // The press has already made A current, and it stays so at its new index.
    EXPECT_EQ(bar->currentPage(), pages[0]);
}

TEST_F(TabBars, GoFromTabToTabWithTheArrowKeys) {
    auto* const next = new wxTextCtrl(area, wxID_ANY);
    addFour();
    bar->setTabHidden(pages[1], true);
    next->SetFocus();
    // The text field was created after the bar, so Shift+Tab goes back to the bar.
    press(WXK_TAB, wxMOD_SHIFT);
    EXPECT_TRUE(bar->HasFocus());
    press(WXK_RIGHT);
    EXPECT_EQ(bar->currentPage(), pages[2]);
    // The first key goes from C to D. The second finds no tab behind D and changes nothing, as the
    // keys don't go round to the other end.
    press(WXK_RIGHT);
    press(WXK_RIGHT);
    EXPECT_EQ(bar->currentPage(), pages[3]);
    // From D to C, then over the hidden B to A, and the third key stays at A.
    press(WXK_LEFT);
    press(WXK_LEFT);
    press(WXK_LEFT);
    EXPECT_EQ(bar->currentPage(), pages[0]);
    EXPECT_TRUE(bar->HasFocus());
}

TEST_F(TabBars, RunAButtonOnlyWhenItIsReleasedThere) {
    addFour();
    click(*bar, closeButton());
    // The bar only asks for the page to be closed. A keeps its tab, so the same button can be used
    // again below.
    EXPECT_EQ(heard, Names{"close A"});

    heard.clear();
    holdMouse(*bar, closeButton(), closeButton());
    moveMouse(*bar, middleOf(2));
    releaseMouse();
    // Gives a wrong report the time to arrive before the test checks that there was none.
    finishMoving();
    EXPECT_EQ(heard, Names());

    holdMouse(*bar, closeButton(), closeButton());
    finishMoving();
    // Escape gives up the press, so the release over the same button does nothing.
    press(WXK_ESCAPE);
    releaseMouse();
    finishMoving();
    EXPECT_EQ(heard, Names());
}

TEST_F(TabBars, ScrollWhileAButtonIsHeld) {
    addFour();
    bar->SetSize(0, 0, 200, 24);
    settle();
    const wxPoint scrollRight(200 - 2 - 50, 12);
    moveMouse(*bar, scrollRight);
    EXPECT_TRUE(runUntil([&] { return bar->GetToolTipText() == L"Scroll Right"; }));
    // Started before the press, so that the time covers both steps of scrolling.
    const wxStopWatch watch;
    holdMouse(*bar, scrollRight, scrollRight);
    ASSERT_TRUE(runUntil([&] { return bar->currentGroup().firstVisible == 1; }));
    ASSERT_TRUE(runUntil([&] { return bar->currentGroup().firstVisible == 2; }));
    // The button goes on scrolling while it is held, but slowly enough that a short click makes a
    // single step.
    EXPECT_GT(watch.Time(), 350);
    releaseMouse();
    finishMoving();
    moveMouse(*area, {100, 200});
    EXPECT_TRUE(runUntil([&] { return bar->GetToolTipText().empty(); }));
}

TEST_F(TabBars, ScrollToATabThatStaysInTheBackground) {
    addFour();
    bar->SetSize(0, 0, 200, 24);
    settle();
    bar->ensureVisible(pages[3]);
    EXPECT_LT(0, bar->currentGroup().firstVisible);
    EXPECT_TRUE(bar->currentPage() == pages[0]);
    bar->ensureVisible(pages[0]);
    EXPECT_EQ(0, bar->currentGroup().firstVisible);
}

TEST_F(TabBars, ListTheirTabsInAMenu) {
    addFour();
    const auto icon = qwx::svgIcon("M 2,2 H 14 V 14 H 2 Z", *wxRED);
    for (int index = 0; index < 2; ++index) bar->setTabDescription(index, {.label = "Icon", .icon = icon});
    bar->Bind(wxEVT_MENU_OPEN, [this](wxMenuEvent&) {
        // The keys are posted because the menu is just about to open in this event, and they have
        // to reach the open menu.
        bar->CallAfter([this] {
            // From the title, the keys go on to the first tab and then to the second one,
            // pages[1].
            for (const int key : {WXK_DOWN, WXK_DOWN, WXK_DOWN}) press(key); // the first item is the title
            keepPicture(*frame, "tab_bar_menu");
            press(WXK_RETURN);
        });
    });
    click(*bar, closeButton() - wxPoint(20, 0));
    EXPECT_TRUE(runUntil([&] { return bar->currentPage() == pages[1]; }));

    int newGroups = 0;
    bar->newGroupRequested.connect([&] { ++newGroups; });
    bar->setOptions({.manageGroupsEntry = false});
    // Handlers bound later are asked first. This one doesn't skip the event, so the handler from
    // above, with its three keys, no longer runs.
    bar->Bind(wxEVT_MENU_OPEN, [this](wxMenuEvent&) {
        bar->CallAfter([this] {
            for (const int key : {WXK_DOWN, WXK_RETURN}) press(key);
        });
    });
    click(*bar, {12, 12});
    EXPECT_TRUE(runUntil([&] { return newGroups == 1; }));
}

/// Adds the page's name to each label.
class Pages : public qwx::TabBarTransformer {
  public:
    quor::String tabLabel(const qwx::TabPage& page, const quor::String& label) override {
        return label + " " + page.window()->GetName();
    }
};

TEST_F(TabBars, LookRight) {
    addFour();
    bar->setTabDescription(1, {.label = "Icon", .icon = qwx::svgIcon("M 2,2 H 14 V 14 H 2 Z", *wxRED)});
    bar->setTabDescription(2, {.label = "Disabled", .enabled = false});
    auto* flat = new qwx::TabBar(area);
    flat->setFramed(true);
    flat->SetSize(0, 40, 500, 22);
    for (const char* name : {"One", "Two", "Three"})
        flat->addTab(new wxWindow(area, wxID_ANY), {.label = name});
    flat->setCurrentTab(1);
    const qwx::Icon square = qwx::svgIcon("M 2,2 H 14 V 14 H 2 Z", *wxRED);
    // Looks for a single pixel of pure red in the whole bar. The icon is the only thing of that
    // colour, so it tells whether the icon kept its own colour.
    const auto showsRed = [&] {
        finishMoving();
        wxImageHistogram colours;
        picture(*flat).ComputeHistogram(colours);
        return colours.count(wxImageHistogram::MakeKey(255, 0, 0)) != 0;
    };
    flat->setTabDescription(0, {.label = "One", .icon = square});
    EXPECT_TRUE(showsRed());
    flat->setCurrentTab(0);
    EXPECT_FALSE(showsRed()) << "the current tab's icon is coloured like its text";
    const auto shown = picture(*bar);
    const auto current = middleOf(0);
    // Three pixels into the first tab there is only its background, as the text starts further
    // right.
    EXPECT_EQ(shown.GetRed(tabStart() + 3, current.y), 255);
    EXPECT_EQ(shown.GetRed(400, 0), 187);
    keepPicture(*area, "tab_bars");
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    const auto dark = picture(*bar);
    keepPicture(*area, "tab_bars_dark");
    // The theme belongs to the whole application, so it is set back before the last check.
    qwx::App::useTheme(qwx::ThemeMode::Native);
    EXPECT_LT(dark.GetRed(tabStart() + 3, current.y), 128);
}

TEST_F(TabBars, ShowWhatATransformerMakesOfTheirTexts) {
    Pages names;
    addFour();
    // The target, because the width itself is still gliding right after a change.
    const auto widthOfFirst = [&] { return bar->currentGroup().tabs.front()->width.target(); };
    const int width = widthOfFirst();
    bar->setTransformer(&names);
    EXPECT_EQ(bar->currentGroup().tabs.front()->text, L"A----------- A");
    EXPECT_GT(widthOfFirst(), width);
}

} // namespace
