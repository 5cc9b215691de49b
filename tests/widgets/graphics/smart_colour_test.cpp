/*
 * Checks colours that hold a value of their own or follow another colour, a named colour, a system
 * colour or a tint. The tests change the colour at the start of such a chain and read the one at
 * its end. They also cover what happens when a link dies or would close a circle, which observers
 * are told, and what a reset returns to.
 */
#include "widgets/graphics/smart_colour.h"

#include <vector>

#include "support/window_test.h"
#include "widgets/graphics/colour_groups.h"
#include "widgets/graphics/theme.h"

using quor::ColourRgba;
using quor::String;
using qwx::IColourSource;
using qwx::SmartColour;

namespace {

constexpr ColourRgba red{255, 0, 0, 255};
constexpr ColourRgba blue{0, 0, 255, 255};

// Notes its id in a shared list when the colour changes. It unregisters in its destructor, so the
// colour and the list must be declared before it and outlive it.
struct Watcher : qwx::IColourObserver {
    Watcher(SmartColour& colour, int id, std::vector<int>& told) : colour(colour), id(id), told(told) {
        colour.addObserver(this);
    }
    ~Watcher() override { colour.removeObserver(this); }
    void colourChanged(IColourSource*) override { told.push_back(id); }
    void sourceReplaced(IColourSource*, IColourSource*) override {}
    SmartColour& colour;
    int id;
    std::vector<int>& told;
};

class SmartColourTest : public WindowTest {};

} // namespace

TEST_F(SmartColourTest, ReadsColoursAndReferences) {
    // Names are found with or without their group, and the reference returns the proper spelling.
    // A group does not answer for the names of another, so "Named/Window" stays unset. The text of
    // a tint, as name() writes it, is not read back either.
    const struct {
        const char* text;
        const char* reference; // empty for an unset colour
    } cases[] = {
        {"#102030", "#102030"},
        {"16,32,48", "#102030"},
        {"Named/red", "Named/Red"},
        {"named/RED", "Named/Red"},
        {"Red", "Named/Red"},
        {"Window", "System/Window"},
        {"System//Window", "System/Window"},
        {"Named/QuorYellow", "Named/GoldenYellow"},
        {"QuorYellow", "Named/GoldenYellow"},
        {"quorYellow", ""},
        {"Named/Window", ""},
        {"/Window", ""},
        {"tint(System/Window, System/Highlight, 0.10)", ""},
        {"", ""},
    };
    for (const auto& each : cases) EXPECT_EQ(SmartColour(each.text).reference(), each.reference) << each.text;
}

TEST_F(SmartColourTest, FollowsThroughOthersUntilTheyDie) {
    SmartColour first(red);
    SmartColour last(blue);
    {
        SmartColour middle(&first);
        last.setSource(&middle);
        EXPECT_EQ(last.colour(), red);
        // last already follows first by way of middle, so this link would close a circle. The
        // default source is checked in the same way, as a reset would make it the active one.
        EXPECT_THROW(first.setSource(&last), qwx::CircularReferenceError);
        EXPECT_THROW(first.setDefaultSource(&last), qwx::CircularReferenceError);
        EXPECT_THROW(first.setSource(&first), qwx::CircularReferenceError);
    }
    // When middle died, last was handed on to the colour that middle had followed.
    EXPECT_EQ(last.source(), &first);
    first.setFixedValue(blue);
    EXPECT_EQ(last.colour(), blue);
}

TEST_F(SmartColourTest, ResetsToItsDefaultEvenWhenThatBeganToFollowIt) {
    SmartColour origin(red);
    SmartColour colour(&origin);
    // A fixed value replaces the source but not the default, so the reset can return to origin.
    colour.setFixedValue(blue);
    colour.resetToDefault();
    EXPECT_EQ(colour.source(), &origin);

    colour.setFixedValue(blue);
    origin.setSource(&colour);
    // origin now follows colour, so returning to it would close a circle. The reset drops the
    // source instead, and both colours end up red.
    colour.resetToDefault();
    EXPECT_EQ(colour.source(), nullptr);
    EXPECT_EQ(colour.colour(), red);
    EXPECT_EQ(origin.colour(), red);
}

TEST_F(SmartColourTest, TakesTextsAsItsNewDefault) {
    SmartColour colour(blue);
    colour.setColourFromText("Red");
    // An unknown name changes neither the colour nor the default set by the line before, as the
    // reset below shows.
    colour.setColourFromText("no such colour");
    colour.setFixedValue(blue);
    colour.resetToDefault();
    EXPECT_EQ(colour.reference(), "Named/Red");
    colour.setColourFromText("#nonsense");
    // A text that begins like a hex colour but is none gives opaque black, unlike an unknown name,
    // which is ignored.
    EXPECT_EQ(colour.colour(), ColourRgba(0, 0, 0, 255));
    colour.setSystemColourByName("Window");
    // "Red" exists as a named colour but not as a system colour, so the call has no effect.
    colour.setSystemColourByName("Red");
    EXPECT_EQ(colour.reference(), "System/Window");
}

TEST_F(SmartColourTest, TellsTheNewestObserverFirstAndOnlyOfChanges) {
    std::vector<int> told;
    SmartColour colour(red);
    Watcher first(colour, 1, told), second(colour, 2, told);
    // Setting the value it already has must not wake the observers.
    colour.setFixedValue(red);
    EXPECT_TRUE(told.empty());
    colour.setFixedValue(blue);
    EXPECT_EQ(told, (std::vector{2, 1}));
}

TEST_F(SmartColourTest, MixesTints) {
    SmartColour black(ColourRgba{}), white(ColourRgba{255, 255, 255, 255});
    const SmartColour grey = qwx::tintColour(&black, &white, 0.5);
    EXPECT_EQ(grey.colour(), (ColourRgba{127, 127, 127, 255}));
    EXPECT_EQ(grey.name(), "tint(#000000, #FFFFFF, 0.50)");
    // The tint refers to its two colours by address and mixes on reading: half red and half white
    // is 255, 127, 127. Both must therefore outlive it.
    black.setFixedValue(red);
    EXPECT_EQ(grey.colour(), (ColourRgba{255, 127, 127, 255}));
}

TEST_F(SmartColourTest, FollowsTheDesktopAfterAChange) {
    const SmartColour window(wxSYS_COLOUR_WINDOW);
    auto& system = qwx::ColourGroupSystem::instance();
    system.setOverride(wxSYS_COLOUR_WINDOW, red);
    qwx::announceSystemColours();
    EXPECT_EQ(window.colour(), red);
    // After an override with alpha 0 the colour is no longer red. The group is shared by the
    // program, so this also keeps the red from reaching later tests.
    system.setOverride(wxSYS_COLOUR_WINDOW, ColourRgba{0, 0, 0, 0});
    qwx::announceSystemColours();
    EXPECT_NE(window.colour(), red);
}

TEST_F(SmartColourTest, KeepTheirOrder) {
    const auto& named = qwx::ColourGroupStatic::instance();
    // Pins the number of names and two positions, so that a name inserted or sorted elsewhere,
    // which would shift the indexes, is noticed.
    ASSERT_EQ(named.count(), 146);
    EXPECT_EQ(named.at(101)->name(), "Navyblue");
    EXPECT_EQ(named.indexOfColour({0, 255, 255, 255}), 2);
}
