/*
 * Checks how the pages of a setup are moved, created, cleared, drawn and edited by properties. The
 * fixture names pages 1 to 6 with the letters A to F, so that their order can be read as a string,
 * and collects the page numbers that the screen reports as changed. Many tests then undo the step
 * and compare with the state before it.
 */
#include "screens/screen.h"

#include <random>

#include <gtest/gtest.h>

#include "graphics/fonts/font_setup.h"
#include "graphics/fonts/font_uses.h"
#include "screens/screen_graphics.h"
#include "screens/screen_image.h"
#include "screens/screen_setup.h"
#include "setup/model/page_references.h"
#include "setup/model/setup_pages.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/property_errors.h"

namespace {

using Numbers = std::vector<uint16_t>;

// Returns null if the page has no row with that key, which tests use to check that a row is
// absent. The pointer holds no reference of its own.
quor::Property* findRow(ScreenPage& page, const char* key) {
    for (const FlatProperty& row : page.properties().list().rows())
        if (row.property->getName() == key) return row.property.get();
    return nullptr;
}

class Pages : public testing::Test, protected ScreenSetup {
  protected:
    Pages() {
        edit([this] {
            for (uint16_t id = 1; id <= count; ++id) page(id).setName(quor::String(wxUniChar('A' + id - 1)));
        });
        // Connected after the naming, so that told starts empty.
        screen.pageChanged.connect([this](uint16_t id) { told.push_back(id); });
    }

    /// Returns the one-letter names of the first pages in their order. Checks that page objects and store
    /// agree.
    std::string order() const {
        std::string letters;
        for (uint16_t id = 1; id <= count; ++id) {
            EXPECT_EQ(page(id).number(), id);
            EXPECT_EQ(page(id).item(), getPageItem(*setup, id));
            letters += page(id).name().toUtf8();
        }
        return letters;
    }

    static constexpr uint16_t count = 6;
    Numbers told;
};

// The moved page ends at the target number: B going from 2 to 5 turns ABCDEF into ACDEBF. Pages 3
// to 5 shift down by one, so the numbers 2 to 5 are told.
TEST_F(Pages, MoveAndCloseTheGap) {
    const ScreenPage* const moved = &page(2);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { screen.movePage(2, 5); }));
    EXPECT_EQ(order(), "ACDEBF");
    EXPECT_EQ(&page(5), moved);
    EXPECT_EQ(std::set(told.begin(), told.end()), (std::set<uint16_t>{2, 3, 4, 5}));

    // The block keeps the order of the page numbers, not that of the list: C on page 2 comes
    // before E on page 4. The splash screen, 253, is passed over.
    EXPECT_EQ(screen.movePages(1, Numbers{4, 2, 253}), (Numbers{1, 2}));
    EXPECT_EQ(order(), "CEADBF");
    const uint16_t last = setup->getDisplayType().nScreens;
    EXPECT_EQ(screen.movePages(253, Numbers{1}), Numbers{last});
    EXPECT_EQ(page(last).name(), "C");
}

TEST_F(Pages, ShowTheirNewNumberWhileTheyAreAsTheProgramMadeThem) {
    edit([&] {
        EXPECT_TRUE(page(3).isDefaultPage());
        page(2).item()->itemAt(TID_GAUGE, 0)->setUtf8(VID_VARSTR, "Race");
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { screen.movePage(2, 5); }));
    for (const uint16_t id : {1, 2, 3, 4, 6}) EXPECT_TRUE(page(id).isDefaultPage()) << id;
    EXPECT_EQ(page(5).item()->itemAt(TID_GAUGE, 0)->getString(VID_VARSTR), "Race");
}

// References follow the same shift as the pages. With page 2 going to 5, the group's 2 becomes 5
// and its 5 becomes 4; the event's 2 becomes 5 and the menu entry's 3 becomes 2.
TEST_F(Pages, AreFollowedByWhatRefersToThem) {
    quor::RCPtr<SetupItem> group, event, entry;
    edit([&] {
        group = info->appendItem(TID_LED_GROUP);
        setScreensOfGroup(*group, {0, 2, 5});
        event = page(3).item()->appendItem(TID_KEYPAD_EVENT);
        event->insertValueT<uint8_t>(VID_EVENT_TYPE, 6);
        event->insertValueT<uint16_t>(VID_COUNT, 2);
        const auto menu = page(1).item()->appendItem(TID_GAUGE);
        menu->insertValueT<uint16_t>(VID_GAUGE, GAUGE_MENU);
        entry = menu->appendItem(TID_GROUP);
        entry->insertValueT<uint16_t>(VID_IDNUM, 3);
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { screen.movePage(2, 5); }));
    EXPECT_EQ(screensOfGroup(*group), (ScreenIds{0, 4, 5}));
    EXPECT_EQ(event->getInteger(VID_COUNT), 5u);
    EXPECT_EQ(entry->getInteger(VID_IDNUM), 2u);
}

// A predefined page stays and the others move around it. With C held at 3, moving A to 5 shifts B,
// D and E to 1, 2 and 4. In the list {3, 6} the 3 is passed over, so F alone goes to the front.
TEST_F(Pages, ThatAreSpecialKeepTheirNumbers) {
    edit([&] { page(3).item()->insertValueT<uint8_t>(VID_PREDEFINED, 1); });
    screen.movePage(1, 5);
    EXPECT_EQ(order(), "BDCEAF");
    screen.movePages(1, Numbers{3, 6});
    EXPECT_EQ(order(), "FBCDEA");
    EXPECT_TRUE(changesNothing(*setup, [&] {
        screen.movePage(2, 2);
        for (const auto [from, to] : {std::pair(0, 1), {1, 253}, {3, 4}, {200, 1}, {1, 200}})
            EXPECT_THROW(screen.movePage(from, to), quor::InternalException);
        EXPECT_THROW(screen.createPage(1), quor::InternalException);
    }));
}

TEST_F(Pages, AgreeWithAListWhenRandomMovesAreUndoneAndRedone) {
    std::mt19937 random(38);
    const auto any = [&] { return uint16_t(1 + random() % count); };
    std::vector<std::string> states{order()};
    while (states.size() < 200) {
        std::string letters = states.back();
        const uint16_t from = any(), to = any(), other = any();
        if (random() % 2) {
            screen.movePage(from, to);
            // The target counts after the removal: moving 2 to 5 gives ACDEBF, where movePages
            // would give ACDBEF.
            const char letter = letters[from - 1];
            letters.erase(from - 1, 1).insert(to - 1, 1, letter);
        } else {
            screen.movePages(to, Numbers{from, other});
            std::string parts[3];
            // The chosen pages go before the page that had the target number, in their old order:
            // target 4 with pages 2 and 6 splits ABCDEF into AC, BF and DE.
            for (int id = 1; id <= count; ++id)
                parts[id == from || id == other ? 1 : id < to ? 0 : 2] += letters[id - 1];
            letters = parts[0] + parts[1] + parts[2];
        }
        ASSERT_EQ(order(), letters);
        // A move without effect leaves no undo step, so storing its state would put the list out
        // of step with the history.
        if (letters != states.back()) states.push_back(letters);
    }
    for (size_t step = states.size() - 1; step-- > 0;) {
        history.undo();
        ASSERT_EQ(order(), states[step]);
    }
    for (size_t step = 1; step < states.size(); ++step) {
        history.redo();
        ASSERT_EQ(order(), states[step]);
    }
}

TEST_F(Pages, ComeAndGoWithTheirItems) {
    edit([&] { page(4).item()->remove(); });
    // Asked of the screen directly, because page() would dereference null for a page that is gone.
    EXPECT_FALSE(screen.page(4));
    EXPECT_EQ(std::ranges::count(screen.pageIds(), 4), 0);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { screen.createPage(4); }));
    EXPECT_TRUE(page(4).isDefaultPage());
    EXPECT_EQ(std::ranges::count(screen.pageIds(), 4), 1);
    history.undo();
    EXPECT_FALSE(screen.page(4));

    // The gap moves like a page: with 4 missing, C goes to 5, E to 4, and number 3 is left empty.
    screen.movePage(3, 5);
    EXPECT_FALSE(screen.page(3));
    EXPECT_EQ(page(4).name() + page(5).name(), "EC");
    history.undo();
    history.undo();
    EXPECT_EQ(order(), "ABCDEF");

    const Numbers listed = screen.pageIds();
    EXPECT_TRUE(screen.createPage(PAGE_FONTS).isEmpty());
    EXPECT_EQ(screen.pageIds(), listed);
}

TEST_F(Pages, TellOfAllChangesOfAnUpdateOnce) {
    const int before = page(2).changeCount();
    edit([&] {
        // Runs from 246 to 255 and ends when the 8-bit value wraps to 0. These ten changes are
        // told once, after the scope has closed, and undone together.
        for (uint8_t red = 246; red != 0; ++red) page(2).setColour(&GaugeDefaults::screen, {red, 0, 0});
        EXPECT_TRUE(told.empty());
    });
    EXPECT_EQ(told, Numbers{2});
    EXPECT_EQ(page(2).changeCount(), before + 1);
    EXPECT_EQ(page(2).item()->getInteger(VID_SCREEN_RGB), 0x0000FF);

    ScreenImage image(setup->part<ScreenGraphics>());
    const wxImage red = image.render(page(2));
    history.undo();
    EXPECT_EQ(image.render(page(2)).GetRed(5, 5), 0);
    EXPECT_EQ(red.GetRed(5, 5), 255);
    EXPECT_EQ(red.GetSize(), page(2).screenSize());
}

// Page 0 holds the value for pages without one of their own. Its change is therefore told for page
// 1 too, but not for page 2, whose own 0 wins.
TEST_F(Pages, InheritAntiAliasing) {
    EXPECT_FALSE(page(1).effectiveShapeAntiAlias());
    edit([&] { page(2).item()->insertValueT<uint8_t>(VID_ENABLE_AA_SHAPE, 0); });
    told.clear();
    edit([&] { page(0).item()->insertValueT<uint8_t>(VID_ENABLE_AA_SHAPE, 1); });
    EXPECT_TRUE(page(1).effectiveShapeAntiAlias());
    EXPECT_FALSE(page(2).effectiveShapeAntiAlias());
    EXPECT_EQ(std::ranges::count(told, 1), 1);
    EXPECT_EQ(std::ranges::count(told, 2), 0);
}

// The page and the font for new gauges have separate values. Switching the page off leaves the
// font at Default, and a default font with Yes doesn't switch the page on again.
TEST_F(Pages, TellTheSmoothnessOfTheirFontsApartFromTheFontForNewGauges) {
    edit([&] { page(4).item()->insertValueT<uint8_t>(VID_ENABLE_AA_FONT, 0); });
    EXPECT_EQ(page(4).defaults().font.enableAA, quor::YesNoDefault::Default);
    const auto addText = [this] {
        const SetupUndoScope step(*setup, "Add text");
        return page(4).gaugeModel().createGauge(GAUGE_TEXT, {10, 10, 30, 30});
    };
    EXPECT_FALSE(addText()->item()->hasValue(VID_ENABLE_AA_FONT));

    GaugeFont chosen("Arial", 30);
    chosen.enableAA = quor::YesNoDefault::Yes;
    edit([&] { page(4).setDefaultFont(chosen); });
    EXPECT_FALSE(page(4).effectiveFontAntiAlias());
    EXPECT_EQ(page(4).defaults().font.size, 30);
    addText();
    EXPECT_EQ(std::ranges::count(fontsInUse(*setup), 30, &GaugeFont::size), 1);
}

TEST_F(Pages, ShowTheirTextsOnlyWhileTheFontIsThere) {
    const GaugeFont font = vectorFontOf(embedFont(*setup, fileOfFamily("DejaVu Serif")), 40);
    std::shared_ptr<Gauge> text;
    edit([&] {
        text = page(2).gaugeModel().createGauge(GAUGE_TEXT, {50, 50, 30, 30});
        font.writeToItem(*text->item());
    });
    const auto picture = [&] {
        const wxImage seen = ScreenImage(setup->part<ScreenGraphics>()).render(page(2));
        return std::string(reinterpret_cast<const char*>(seen.GetData()),
                           3 * size_t(seen.GetWidth()) * seen.GetHeight());
    };
    const std::string before = picture();
    const wxSize size = text->size();
    eraseFont(*setup, font.name);
    // EXPECT_NE would print both pictures in full on failure.
    EXPECT_TRUE(picture() != before);
    EXPECT_NE(text->size(), size);
    history.undo();
    EXPECT_TRUE(picture() == before);
    EXPECT_EQ(text->size(), size);
}

TEST_F(Pages, AreNamedAndEditedByTheirProperties) {
    EXPECT_EQ(page(4).displayName(), "4: D");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { findRow(page(4), "screen/name")->setStringValue(""); }));
    EXPECT_EQ(page(4).displayName(), "Screen 4");
    EXPECT_EQ(findRow(page(253), "screen/screenId")->getStringValue(), "Splash Screen");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { page(4).toggleEnabled(); }));
    EXPECT_EQ(findRow(page(4), "screen/enabled")->getStringValue(), "0");
    EXPECT_FALSE(findRow(page(0), "screen/enabled"));
    EXPECT_THROW(page(0).setEnabled(false), quor::Exception);

    EXPECT_FALSE(findRow(page(4), "screen/splashDuration"));
    // Stored in milliseconds and held between 0 and 65535, so 70 seconds don't become 70000. As a
    // double, 1.001 lies just below its decimal value, so cutting off instead of rounding could
    // give 1000.
    for (const auto [seconds, stored] : {std::pair(2.5, 2500), {70, 65535}, {1.001, 1001}, {-1, 0}}) {
        findRow(page(253), "screen/splashDuration")->setVariant(seconds);
        EXPECT_EQ(setup->getEventManagerItem()->getInteger(VID_MILLISECS), stored);
    }
}

TEST_F(Pages, AreClearedOfAllButWhatIsNoGauge) {
    edit([&] {
        for (const uint16_t type : {uint16_t(GAUGE_HIDDEN), uint16_t(999)})
            page(1).item()->appendItem(TID_GAUGE)->insertValueT<uint16_t>(VID_GAUGE, type);
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { page(1).clear(); }));
    EXPECT_EQ(page(1).item()->itemCount(TID_GAUGE), 1);
}

// On this display the rows depend on the page number: 3 and 4 can be switched, 5 has alarm
// triggers and 6 has triggers on change.
TEST(FixedPages, HaveTheirOwnRows) {
    const ScreenSetup fixed(DISPLAY_KLX_JW7);
    for (uint16_t id = 1; id <= 6; ++id) {
        EXPECT_EQ(bool(findRow(fixed.page(id), "screen/enabled")), id == 3 || id == 4);
        EXPECT_EQ(bool(findRow(fixed.page(id), "screen/alarmTriggers")), id == 5);
        EXPECT_EQ(bool(findRow(fixed.page(id), "screen/onChangeTriggers")), id == 6);
    }
    const quor::Property& triggers = *findRow(fixed.page(6), "screen/onChangeTriggers");
    EXPECT_EQ(triggers.getStringValue(), "{triggers}");
    EXPECT_THROW(triggers.getVariant(), quor::PropertyError);
}

} // namespace
