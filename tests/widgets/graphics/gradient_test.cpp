/*
 * Checks the colours a gradient computes between its stops, where new stops are placed, and that
 * it reads followed colours at the time of the call.
 */
#include "widgets/graphics/gradient.h"

#include <limits>

#include <gtest/gtest.h>

using quor::ColourRgba;
using qwx::Gradient;

namespace {

const ColourRgba red{255, 0, 0};
const ColourRgba blue{0, 0, 255};

} // namespace

TEST(GradientTest, PassesFromStopToStop) {
    Gradient gradient(red, blue);
    EXPECT_EQ(gradient.colourAt(0), red);
    // Half of 255 is 127.5, and the fraction is cut off. Likewise 63 below is 255 * 0.25 = 63.75.
    EXPECT_EQ(gradient.colourAt(0.5), (ColourRgba{127, 0, 127}));
    EXPECT_EQ(gradient.colourAt(2), blue);
    EXPECT_EQ(gradient.colourAt(std::numeric_limits<double>::quiet_NaN()), ColourRgba());
    EXPECT_EQ(Gradient(red, blue, 0.25).colourAt(0.5).blue, 63);

    const Gradient before = gradient;
    EXPECT_EQ(gradient.addStop(ColourRgba{0, 255, 0}, 0.5), 1);
    EXPECT_EQ(gradient.addStop(ColourRgba{0, 9, 0}, 0.5), 2) << "Behind those that are there";
    // Halfway between red at 0 and the first stop at 0.5. The second stop there, with green 9,
    // must not count on this side.
    EXPECT_EQ(gradient.colourAt(0.25), (ColourRgba{127, 127, 0}));
    // A position below 0 is taken as 0, and the new stop goes behind the red one already there.
    EXPECT_EQ(gradient.addStop(red, -3), 1);
    EXPECT_EQ(before, Gradient(red, blue));
}

TEST(GradientTest, FollowsItsColours) {
    qwx::SmartColour followed(red);
    const Gradient gradient{qwx::SmartColour(&followed), blue};
    followed.setFixedValue(blue);
    EXPECT_EQ(gradient.colourAt(0), blue);
}
