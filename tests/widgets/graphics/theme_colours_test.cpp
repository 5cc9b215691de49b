/*
 * Checks that colours and gradients are found by names of the form "Group/Name", that objects
 * which hold them follow a change of theme, and that colour arithmetic gives the expected values.
 * The theme mode is shared by the whole program: a test sets it, registers the colours so that
 * they take their values for that mode, and goes back to Native at its end.
 */
#include "widgets/graphics/theme_colours.h"

#include "support/window_test.h"
#include "widgets/graphics/colour_groups.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/gradient_groups.h"
#include "widgets/graphics/theme.h"

using quor::ColourRgba;
using qwx::SmartColour;

namespace {

class ThemeColours : public WindowTest {};

} // namespace

// The result of the search is ignored, so a name that isn't found gives the default gradient.
static qwx::Gradient gradientOf(const char* reference) {
    qwx::SmartGradient found;
    qwx::resolveGradientReference(reference, found);
    return found.gradient();
}

TEST_F(ThemeColours, AreKnownByNameInTheDarkTheme) {
    qwx::setThemeMode(qwx::ThemeMode::Dark);
    qwx::registerThemeColours();
    EXPECT_EQ(SmartColour("Preferences/AltRowColour").colour(), (ColourRgba{0x2B, 0x2B, 0x2C}));
    EXPECT_EQ(SmartColour("Preferences/ScreenEditor").colour(), (ColourRgba{0x1E, 0x1E, 0x1E}));
    EXPECT_EQ(qwx::ColourGroupPreferences::instance().count(), 33);
    EXPECT_EQ(qwx::gradientGroup("Predefined").count(), 23);
    // Names are found whatever their case.
    EXPECT_EQ(gradientOf("predefined/redyellowgreen").colourAt(0.5), (ColourRgba{255, 255, 0}));
    EXPECT_EQ(gradientOf("Preferences/FrameCaptionInactive").colourAt(1), (ColourRgba{0x2D, 0x2D, 0x30}));
    EXPECT_EQ(gradientOf("Preferences/Missing"), qwx::Gradient());
    // An even mix of yellow and red would have a green of about 128. 204 shows that the gradient
    // isn't linear between its ends.
    const ColourRgba middle = gradientOf("Predefined/YellowToRed").colourAt(0.5);
    EXPECT_EQ(middle, (ColourRgba{255, 204, 0})) << "still closer to yellow";
    qwx::setThemeMode(qwx::ThemeMode::Native);
}

TEST_F(ThemeColours, FollowAThemeThatChanges) {
    qwx::setThemeMode(qwx::ThemeMode::Dark);
    qwx::registerThemeColours();
    // Made under the dark theme and read under the light one, without being looked up again.
    const SmartColour rows("Preferences/AltRowColour"), window("System/Window");
    qwx::setThemeMode(qwx::ThemeMode::Light);
    qwx::registerThemeColours();
    EXPECT_EQ(rows.colour(), (ColourRgba{0xF2, 0xF2, 0xF2}));
    EXPECT_NE(window.colour(), (ColourRgba{0x25, 0x25, 0x26}));
    EXPECT_NE(gradientOf("Preferences/FrameCaption"), gradientOf("Preferences/FrameCaptionInactive"));
    qwx::setThemeMode(qwx::ThemeMode::Native);
}

TEST(ColourMaths, MixesAndContrasts) {
    EXPECT_EQ(qwx::mixColours(*wxBLACK, wxColour(200, 100, 50), 0.5), wxColour(100, 50, 25));
    EXPECT_EQ(qwx::readableColourOn(wxColour(255, 255, 0)), *wxBLACK);
    EXPECT_EQ(qwx::readableColourOn(*wxBLUE), *wxWHITE);
    const struct {
        wxColour colour;
        double hue, saturation, value;
    } cases[] = {{*wxRED, 0, 1, 1}, {*wxBLACK, 0, 0, 0}, {wxColour(0, 0, 128), 240, 1, 128 / 255.0}};
    for (const auto& each : cases) {
        const qwx::HsvColour hsv = qwx::rgbToHsv(each.colour);
        EXPECT_DOUBLE_EQ(hsv.hue, each.hue);
        EXPECT_DOUBLE_EQ(hsv.saturation, each.saturation);
        EXPECT_DOUBLE_EQ(hsv.value, each.value);
        EXPECT_EQ(qwx::hsvToRgb(hsv), each.colour);
    }
    // A hue of 360 is the same as 0.
    EXPECT_EQ(qwx::hsvToRgb({360, 1, 1}), *wxRED);
}

TEST_F(ThemeColours, GradientsFollowTheirSourceAndThenItsSource) {
    qwx::registerThemeColours();
    qwx::SmartGradient follower;
    int changes = 0;
    follower.changed.connect(&follower, [&] { ++changes; });
    {
        // Dies at the end of the block. The follower must then go on with the source of its
        // source, which its reference names below.
        qwx::SmartGradient between;
        ASSERT_TRUE(qwx::resolveGradientReference("preferences/framecaption", between));
        follower.setSource(&between);
        EXPECT_THROW(between.setSource(&follower), qwx::CircularReferenceError);
    }
    EXPECT_EQ(follower.reference(), "Preferences/FrameCaption");
    // Setting the source may have counted already.
    changes = 0;
    // The second round sets the same colour, so it must not be reported again.
    for (int time = 0; time < 2; ++time)
        qwx::gradientGroup("Preferences").add("FrameCaption").setSolidColour(ColourRgba{1, 2, 3});
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(follower.gradient().colourAt(0.5), (ColourRgba{1, 2, 3}));
    // A failed search also unsets the gradient it was given.
    EXPECT_FALSE(qwx::resolveGradientReference("Preferences/", follower));
    EXPECT_TRUE(follower.isUnset());
    // Puts back the caption gradient that was overwritten above.
    qwx::registerThemeColours();
}
