/*
 * Checks the real page tables of the program, then the behaviour of ConfigureTab, its sidebar and
 * SetupTab on small sample tables. The sample pages and panels answer showNode() and canDelete()
 * with fixed values, so the page that comes to the front tells how the tab has searched. A test
 * opens a setup through CurrentSetup, moves a simulated pointer or selects a page by key, lets the
 * events settle and then looks at the current page, the state of the sidebar or the painted
 * pixels. The globals pagesMade and isMakingBroken connect tests and pages, so the fixture resets
 * them each time.
 */
#include "app/shell/configure_tab.h"

#include <algorithm>
#include <map>
#include <set>

#include "app/shell/config_page_sidebar.h"
#include "app/shell/page_list.h"
#include "app/shell/setup_tab.h"
#include "framework/models/settings.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/setup_panel.h"
#include "support/modal_dialog_test.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/windows/animation.h"
#include "widgets/windows/app.h"

using quor::String;

namespace {

using Type = const DisplayTypeInfo&;
// The sample filters know two cases: entries with isRich are offered for richType and left out for
// plainType, which moves the rows below them up.
constexpr uint16_t richType = DISPLAY_JW34;
constexpr uint16_t plainType = DISPLAY_KLX_JW7;

bool isRich(Type type) {
    return type.id == richType;
}

// Counts the sample pages whose constructor got past the throw, so a test can tell a page that was
// made from one that was used again.
int pagesMade = 0;
bool isMakingBroken = false;

/// A page that shows all items, or none.
template <bool showsItems>
class SamplePage final : public AppPanel {
  public:
    explicit SamplePage(wxWindow* parent) : AppPanel(parent, "SamplePage") {
        // Thrown before the count, so a page that failed isn't included in pagesMade.
        if (isMakingBroken) throw quor::Exception("No page today");
        ++pagesMade;
        // The blend is a tenth of the way to the text colour. TheSideBarSlidesOverThePage needs a
        // page whose red value differs from that of the list.
        SetBackgroundColour(qwx::blendSystemColours(wxSYS_COLOUR_BTNFACE, wxSYS_COLOUR_BTNTEXT, 0.1));
    }
    bool showNode(const quor::RCPtr<SetupNode>&) override { return showsItems; }
};

// The default argument lets the tables say plain makeSample where a function pointer is wanted;
// this gives the page that shows no item.
template <bool showsItems = false>
AppPanel* makeSample(wxWindow* parent) {
    return new SamplePage<showsItems>(parent);
}

// One flag answers both questions, so editTarget()->canDelete() tells a test which kind of panel
// is current, and showNode() succeeds only on panels made with true.
class SamplePanel final : public SetupPanel {
  public:
    explicit SamplePanel(wxWindow* parent, bool hasSelection)
        : SetupPanel(parent), hasSelection(hasSelection) {}
    bool canDelete() override { return hasSelection; }
    bool showNode(const quor::RCPtr<SetupNode>&) override { return hasSelection; }

  private:
    const bool hasSelection;
};

template <bool hasSelection = false>
SetupPanel* makeSamplePanel(wxWindow* parent) {
    return new SamplePanel(parent, hasSelection);
}

// For richType the rows are leds, page_select, night_mode and power. For plainType, leds and
// night_mode drop out, which leaves page_select in row 0 and power in row 1.
constexpr SetupTabPage samplePanels[] = {
    {"leds", "LEDs", "shift-lights", makeSamplePanel<true>, isRich},
    {"page_select", "Page Select", "page", makeSamplePanel},
    {"night_mode", "Night Mode", "night", makeSamplePanel, isRich},
    {"power", "Power", "pdu", makeSamplePanel<true>},
};

// The tests click rows by number, so order and filters matter here. A richType setup has screens
// in row 0, then logger, channels, design, image_selectors and setup in row 5. With plainType the
// logger is missing and the rows after it move up by one. The file_info entry is for locked
// setups, which this fixture doesn't open.
constexpr ConfigurePage samplePages[] = {
    {"screens", "Screens", "display-all", makeSample, nullptr, ConfigurePage::Setups::All},
    {.key = "logger",
     .title = "Logger",
     .icon = "logger",
     .make = makeSample,
     .isOffered = isRich,
     .isAskedForOthers = false},
    {"channels", "Channels", "channels", makeSample<true>},
    {.key = "design",
     .title = "Design",
     .icon = "display",
     .make = makeSample<true>,
     .isAskedFirst = [](uint16_t tid) { return tid == TID_SCREEN_PAGES; }},
    {"image_selectors", "Image Selectors", "graphic-multi", makeSample},
    {"setup", "Setup", "wrench",
     [](wxWindow* parent) -> AppPanel* { return new SetupTab(parent, samplePanels); }},
    {"file_info", "File Info", "info", makeSample, nullptr, ConfigurePage::Setups::Locked},
};

class Tabs : public ModalDialogTest {
  protected:
    Tabs() {
        pagesMade = 0;
        isMakingBroken = false;
        qwx::registerThemeColours();
        // The sidebar's state is kept in these settings, so they must be in place before
        // makeTab(). With saving turned off, nothing a test changes is written.
        quor::setAppSettings(&settings);
        settings.setSaveEnabled(false);
        // Puts the pointer to the right of the sidebar, so the list doesn't slide out before the
        // test wants it to.
        moveMouse(*frame, {600, 300});
        makeTab();
    }
    ~Tabs() override {
        // CurrentSetup outlives the fixture and the settings object doesn't, so neither the setup
        // nor the pointer to the settings may stay behind.
        current.set(nullptr);
        quor::setAppSettings(nullptr);
    }

    // A second call within a test replaces the tab but keeps the settings, much like the next
    // start of the program. In the first call tab is null, and deleting that does nothing.
    void makeTab() {
        delete tab;
        tab = new ConfigureTab(frame, samplePages);
        settle();
    }
    void open(uint16_t type) {
        current.set(Setup::createNew(type));
        settle();
    }
    ConfigPageSidebar& bar() const { return tab->sidebar(); }
    // Gives the middle of a row at its usual height: with rows of 30 pixels, row 2 is at y = 75.
    // Where the list has shrunk its rows this misses, and rowRect() is needed instead.
    static wxPoint inRow(const PageList& list, int row, int x = 12) {
        return {x, list.rowHeight() * row + list.rowHeight() / 2};
    }
    void clickRow(const PageList& list, int row, int x = 12) { click(list.viewport(), inRow(list, row, x)); }
    void slideOut() {
        moveMouse(bar(), inRow(bar().list(), 0));
        // The list counts as out once it has room for the widest title and one and a half row
        // heights. A failed ASSERT leaves only this helper, so the calling test still goes on.
        ASSERT_TRUE(runUntil([&] {
            return bar().list().GetSize().x >= bar().list().widestTitle() + bar().list().rowHeight() * 3 / 2;
        }));
        settle();
    }

    quor::Settings settings;
    CurrentSetup& current = CurrentSetup::instance();
    ConfigureTab* tab = nullptr;
};

/// Expects all rows of the table to be among the wanted ones, in their order.
template <class Row>
void expectRows(std::span<const Row> table, const std::vector<std::string>& wanted) {
    auto next = wanted.begin();
    for (const Row& row : table) {
        // Each search starts behind the last match, so the order counts, while wanted entries may
        // be absent from the table. With A, B, C wanted, a table of A, C passes; C, A fails,
        // because A isn't found behind C.
        next = std::find(next, wanted.end(), std::string(row.key) + "|" + row.title + "|" + row.icon);
        ASSERT_TRUE(next != wanted.end())
            << row.key
            << " isn't in the list below. New pages go there; the others must keep their order and keys.";
        ++next;
    }
}

} // namespace

TEST(PageTables, KeepTheKeysAndTheOrderThatOthersRelyOn) {
    expectRows(
        configurePages(),
        {"screens|Screens|display-all", "design|Design|display", "simulator|Simulator|simulator",
         "channels|Channels|channels", "logic|Logic Channels|logic", "notifications|Notifications|warningmsg",
         "timers|Timers|timer", "can|CAN|can-bus", "logger|Logger|logger", "images|Images|graphic-single",
         "image_selectors|Image Selectors|graphic-multi", "setup|Setup|wrench", "events|Events|events",
         "pdu|Power Distribution|pdu", "file_info|File Info|info"});
    expectRows(
        setupTabPages(),
        {"setup_name|Setup Name|label", "leds|LEDs|shift-lights", "shift_lights|Shift Lights|shift-lights",
         "odometer|Speed / Odometer|odometer", "lap_timing|Lap Timing / GPS|lap-timing",
         "page_select|Page Select|page", "brightness|Brightness|brightness",
         "brightness_input|Brightness|brightness", "night_mode|Night Mode|night",
         "monitored_channels|Monitored Channels|channels", "low_side_drivers|Low Side Drivers|lowside-driver",
         "power|Power|pdu", "general|General|cogs", "jwx_model|JWX Model|firmware-upload"});
}

TEST(PageTables, OfferEachDisplayWhatItHas) {
    std::set<int> all;
    for (const DisplayTypeTableEntry& display : displayTypeTable()) all.insert(display.id);
    // The set is built from the display type table, so a newly added type belongs to each allBut()
    // set below until its id is listed as missing there.
    const auto allBut = [&](std::initializer_list<int> missing) {
        std::set<int> types = all;
        for (const int type : missing) types.erase(type);
        return types;
    };
    std::map<std::string, std::set<int>> offered;
    // Only a filter that says yes leaves a trace. A page without a filter, or one whose filter
    // refuses each type, gets no key in the map, so it must not be listed in the expected one.
    const auto ask = [&](const auto& table) {
        for (const auto& page : table)
            for (const int type : all)
                if (page.isOffered && page.isOffered(displayTypeInfo(uint16_t(type))))
                    offered[page.key].insert(type);
    };
    ask(configurePages());
    EXPECT_EQ(offered, (std::map<std::string, std::set<int>>{
                           {"logic", all},
                           {"notifications", allBut({22})},
                           {"timers", allBut({22})},
                           {"logger", {3, 4, 5, 8, 20, 21, 26}},
                           {"image_selectors", allBut({22})},
                           {"events", allBut({6, 8, 22})},
                           {"pdu", {8}},
                       }));
    // The comparison is exact, so the keys of the first table have to go before the second is
    // asked.
    offered.clear();
    ask(setupTabPages());
    EXPECT_EQ(offered, (std::map<std::string, std::set<int>>{
                           {"setup_name", all},
                           {"leds", {12, 20, 21, 22, 23, 24, 26, 27, 28}},
                           {"shift_lights", {8}},
                           {"odometer", allBut({6, 12, 13, 16, 18, 19, 22})},
                           {"lap_timing", allBut({4, 6, 11, 12, 13, 16, 18, 19, 22, 23})},
                           {"brightness", {8}},
                           {"brightness_input", allBut({1, 2, 4, 5, 8, 9, 10, 11})},
                           {"night_mode", {8}},
                           {"monitored_channels", {6, 13, 22, 23, 24}},
                           {"low_side_drivers", {3, 20, 21, 26}},
                           {"power", {21}},
                           {"general", {21, 22, 23, 24}},
                           {"jwx_model", {21}},
                       }));
}

TEST_F(Tabs, AClickOpensThePageOfItsRowBehindHiddenOnes) {
    // Without a setup no page is chosen, and none is made in advance.
    EXPECT_FALSE(tab->currentPage());
    EXPECT_EQ(pagesMade, 0);
    open(richType);
    EXPECT_EQ(tab->currentPageName(), "screens");
    clickRow(bar().list(), 1);
    EXPECT_EQ(tab->currentPageName(), "logger");

    open(plainType);
    EXPECT_EQ(tab->currentPageName(), "screens") << "this display has no logger";
    // A page that the setup doesn't offer is refused, even if it was made before. The last of
    // these three fails because it is a title; the key is in lower case.
    EXPECT_FALSE(tab->selectPageByName("logger"));
    EXPECT_FALSE(tab->selectPageByName("file_info"));
    EXPECT_FALSE(tab->selectPageByName("Channels"));
    // These are screens and logger from the first setup: the return to screens used the page that
    // was already there.
    EXPECT_EQ(pagesMade, 2);
    clickRow(bar().list(), 1, 25);
    EXPECT_EQ(tab->currentPageName(), "channels");
    EXPECT_EQ(tab->currentPage()->getSetup(), current.get());
    EXPECT_EQ(activeAppPanel(), tab->currentPage());

    open(richType);
    EXPECT_EQ(tab->currentPageName(), "channels");
    // The channels page stays current, but the logger is offered again above it, so its row
    // changes from 1 to 2.
    EXPECT_EQ(bar().list().selection().first().row(), 2);
}

TEST_F(Tabs, AllPagesStayInSightWhereThereIsLittleRoom) {
    open(richType);
    const PageList& list = bar().list();
    const int last = list.rowCount() - 1;
    // The part of the sidebar's height that the list doesn't get; it is added again below to give
    // the list a chosen height.
    const int buttons = bar().GetSize().y - list.GetSize().y;
    const int usual = list.rowRect(0).height;
    EXPECT_EQ(usual, list.rowHeight());
    // The six rows get the height of four, since 6 * 2 / 3 = 4, so they fit only if each becomes
    // lower.
    frame->SetClientSize(800, buttons + usual * (last + 1) * 2 / 3);
    settle();
    EXPECT_TRUE(list.isCellVisible(last, 0));
    EXPECT_LE(list.rowRect(last).GetBottom(), list.viewport().GetSize().y);
    // A point just above the lower edge of the last row. It leads to setup only if clicks are
    // matched with the reduced row heights too.
    click(list.viewport(), {12, list.rowRect(last).GetBottom() - 3});
    EXPECT_EQ(tab->currentPageName(), "setup");
    keepPicture(*frame, "pages_in_little_room");
    frame->SetClientSize(800, 600);
    settle();
    EXPECT_EQ(list.rowRect(0).height, usual);
}

TEST_F(Tabs, AnArrowTellsOfPagesThatAreOutOfSight) {
    open(richType);
    const PageList& list = bar().list();
    const int buttons = bar().GetSize().y - list.GetSize().y;
    const auto isTold = [&] {
        const wxImage shown = picture(list.viewport());
        // A point in the middle of the icon column, a third of a character height above the lower
        // edge. It has the text colour only while the arrow is painted there.
        const wxPoint place(list.rowHeight() / 2, shown.GetHeight() - list.viewport().GetCharHeight() / 3);
        const wxColour colour(shown.GetRed(place.x, place.y), shown.GetGreen(place.x, place.y),
                              shown.GetBlue(place.x, place.y));
        return colour == list.look.textColour();
    };
    EXPECT_FALSE(isTold());
    // Forty pixels are too few for six rows even at their lowest height, so some remain out of
    // sight.
    frame->SetClientSize(800, buttons + 40);
    settle();
    EXPECT_TRUE(isTold());
}

TEST_F(Tabs, TheListSlidesBackWheneverThePointerGoesToTheSameCorner) {
    open(richType);
    const auto toolTip = [&] {
        // Sends the query that sets the tool tip directly, so the test needn't wait for the
        // pointer to rest.
        QwxToolTipQueryEvent question(&bar().list().viewport());
        bar().list().viewport().ProcessWindowEvent(question);
        return std::string(bar().list().viewport().GetToolTipText().utf8_string());
    };
    // Three rounds that end in the same corner show that a finished slide leaves nothing behind
    // that would stop the next.
    for (int time = 0; time < 3; ++time) {
        moveMouse(bar(), inRow(bar().list(), 0));
        EXPECT_EQ(toolTip(), "Screens");
        slideOut();
        EXPECT_EQ(toolTip(), "") << "it would lie over the next page's name";
        moveMouse(*frame, {799, 599});
        EXPECT_TRUE(runUntil([&] { return !bar().isSlidOut(); })) << time;
    }
}

TEST_F(Tabs, APageThatFailsIsTriedAgain) {
    open(richType);
    bar().setLocked(true);
    isMakingBroken = true;
    // A caller of selectPageByName() gets the exception itself. A choice in the list ends in a
    // message box instead, whose answer must be arranged before the selection moves.
    EXPECT_THROW(tab->selectPageByName("logger"), quor::Exception);
    answerNextNativeDialog(GTK_RESPONSE_OK);
    bar().list().moveSelection(0, 1);
    settle();
    EXPECT_EQ(tab->currentPageName(), "screens");
    // The selection had moved to the logger's row, so the list must go back to the page that is
    // really shown.
    EXPECT_EQ(bar().list().selectedPage(), 0U);
    EXPECT_FALSE(wxIsBusy());

    isMakingBroken = false;
    clickRow(bar().list(), 1);
    EXPECT_EQ(tab->currentPageName(), "logger");
    // A page could be current and still be hidden or frozen after the failed attempt, so both are
    // checked.
    EXPECT_TRUE(tab->currentPage()->IsShownOnScreen());
    EXPECT_FALSE(tab->currentPage()->IsFrozen());
}

TEST_F(Tabs, AnItemIsShownByTheFirstPageThatHasIt) {
    open(richType);
    // The channels page stands before design and would show this item too. Design wins because its
    // isAskedFirst accepts TID_SCREEN_PAGES.
    EXPECT_TRUE(tab->showNode(current.get()->getInfoItem()->getGroup(TID_SCREEN_PAGES)));
    EXPECT_EQ(tab->currentPageName(), "design");
    EXPECT_EQ(pagesMade, 2);
    // Now the order of the table decides: screens declines, the logger is passed over because
    // isAskedForOthers is false, and channels accepts. Design would accept as well and is even the
    // current page, but it comes later.
    EXPECT_TRUE(tab->showNode(current.get()->getInfoItem()));
    EXPECT_EQ(tab->currentPageName(), "channels");
    EXPECT_EQ(pagesMade, 3) << "the logger isn't asked";

    // The new panel is a child of the design page, which is how the tab finds the page. The frame
    // is the parent of the tab and so lies in no page.
    EXPECT_TRUE(tab->showPageContaining(new wxPanel(tab->ensurePage("design"))));
    EXPECT_EQ(tab->currentPageName(), "design");
    EXPECT_FALSE(tab->showPageContaining(frame));
}

TEST_F(Tabs, TheSetupTabFollowsTheDisplay) {
    // Makes the page while no setup is open, which is why it has neither rows nor an edit target
    // yet.
    AppPanel& page = *tab->ensurePage("setup");
    const PageList& list = *findIn<PageList>(page);
    EXPECT_EQ(list.rowCount(), 0);
    EXPECT_FALSE(page.selectPageByName("power"));
    EXPECT_FALSE(page.editTarget());

    open(richType);
    tab->selectPageByName("setup");
    EXPECT_EQ(page.currentPageName(), "leds");
    EXPECT_TRUE(page.editTarget()->canDelete());
    EXPECT_TRUE(page.selectPageByName("night_mode"));

    open(plainType);
    // The night_mode panel that was chosen isn't offered for this display, so the first one that
    // is offered takes its place.
    EXPECT_EQ(page.currentPageName(), "page_select");
    EXPECT_FALSE(page.editTarget()->canDelete());
    // Unlike ConfigureTab, this page returns true for a panel that it knows but doesn't offer now,
    // and leaves the current panel alone. Only an unknown key gives false.
    EXPECT_TRUE(page.selectPageByName("night_mode"));
    EXPECT_FALSE(page.selectPageByName("day_mode"));
    EXPECT_EQ(page.currentPageName(), "page_select");
    clickRow(list, 1);
    EXPECT_EQ(page.currentPageName(), "power");
    clickRow(list, 0);
    // The page_select panel declines the item, so the search has to go on to power.
    EXPECT_TRUE(page.showNode(current.get()->getInfoItem()));
    EXPECT_EQ(page.currentPageName(), "power");
}

TEST_F(Tabs, TheSideBarSlidesOverThePage) {
    open(richType);
    // This point is to the right of the narrow bar and below the list when that is out, so its
    // colour tells which of the two is on top.
    const wxPoint spot(bar().GetSize().x + 20, 400);
    const auto red = [&] { return picture(*tab).GetRed(spot.x, spot.y); };
    const int ofPage = red();

    slideOut();
    EXPECT_EQ(red(), bar().list().look.backgroundColour().Red());
    EXPECT_NE(red(), ofPage);
    clickRow(bar().list(), 1);
    EXPECT_TRUE(bar().isSlidOut()) << "the pointer is still over the bar";
    EXPECT_NE(red(), ofPage) << "a page that is made later stays behind it";
    moveMouse(*tab, spot);
    EXPECT_TRUE(runUntil([&] { return !bar().isSlidOut(); })) << "the user goes on in the chosen page";

    slideOut();
    moveMouse(*tab, spot);
    EXPECT_TRUE(bar().isSlidOut());
    // At spot.x the click falls on the part of the list that covers the page, and the list goes
    // back at once. The click at x = 12 above hit the narrow bar and left it out.
    clickRow(bar().list(), 2, spot.x);
    EXPECT_EQ(tab->currentPageName(), "channels");
    EXPECT_FALSE(bar().isSlidOut());

    slideOut();
    moveMouse(*tab, {500, 100});
    EXPECT_TRUE(runUntil([&] { return !bar().isSlidOut(); }));
    settle();
    EXPECT_EQ(red(), ofPage);

    slideOut();
    wxActivateEvent away(wxEVT_ACTIVATE, false);
    frame->ProcessWindowEvent(away);
    EXPECT_FALSE(bar().isSlidOut());
}

TEST_F(Tabs, AnIconThatIsClickedKeepsTheSideBarFromSlidingOut) {
    open(richType);
    clickRow(bar().list(), 1);
    moveMouse(bar(), inRow(bar().list(), 2));
    bool isLater = false;
    // The animation serves as a clock: its progress reaches 1 after a second, while runUntil()
    // keeps handling events.
    qwx::Animation wait(std::chrono::seconds(1), [&](double progress) { isLater = progress >= 1; });
    wait.start();
    EXPECT_TRUE(runUntil([&] { return isLater; }));
    EXPECT_FALSE(bar().isSlidOut());
    // The block ends when the pointer leaves the bar, so the next visit slides the list out again.
    moveMouse(*tab, {500, 100});
    slideOut();
}

TEST_F(Tabs, TheSideBarComesBackAsItWasLeft) {
    const int narrow = bar().GetSize().x;
    const int step = bar().list().rowHeight();
    EXPECT_EQ(narrow, step + 1);
    slideOut();
    // The buttons at the foot of the bar are one row height each. Half a step from the bottom is
    // the lowest, which locks the bar; one and a half steps up is the next, which widens it.
    click(bar(), {step / 2, bar().GetSize().y - step / 2});
    EXPECT_TRUE(bar().isLocked());
    EXPECT_FALSE(bar().isSlidOut());
    click(bar(), {step / 2, bar().GetSize().y - step * 3 / 2});
    settle();
    const int wide = bar().GetSize().x;
    EXPECT_GT(wide, narrow + bar().list().widestTitle());
    EXPECT_EQ(bar().list().GetSize().x, wide - 1);

    makeTab();
    EXPECT_TRUE(bar().isLocked());
    EXPECT_EQ(bar().GetSize().x, wide);
}

TEST_F(Tabs, AWarningStandsOnTheIcon) {
    open(richType);
    tab->selectPageByName("setup");
    settle();
    const wxImage plain = picture(bar());
    tab->setWarning("logger", true);
    settle();
    // An RGB image has three bytes for each pixel. The setup row is selected in both pictures, so
    // the selection can't cause the difference.
    EXPECT_FALSE(std::equal(plain.GetData(), plain.GetData() + 3 * plain.GetWidth() * plain.GetHeight(),
                            picture(bar()).GetData()));
    slideOut();
    keepPicture(*tab, "tabs");
}
