/*
 * Pins down how GradientSpan::fillAxis picks the axis and pixel range of a gauge fill, and how the
 * resulting span turns pixels into positions and colours. The first test sends one rectangle
 * through combinations of gauge orientation, gradient direction and inversion. The second follows
 * single pixels through the gauge range, the drawn range and the gradient's own range, then tries
 * degenerate spans.
 */
#include "graphics/colours/gradient_span.h"

#include <gtest/gtest.h>

namespace {

using Direction = ColourGradient::Direction;

// The rectangle covers x 10 to 110 and y 20 to 70, so an expected pair shows both axis and sense.
// An upright gradient runs left to right on a horizontal gauge and bottom to top, 70 to 20, on a
// vertical one. Inverting horizontally leaves a vertical span alone, and the unknown direction 77
// acts as upright.
TEST(GradientSpans, TurnWithTheGaugeAndTheGradient) {
    const struct {
        bool isVerticalGauge;
        Direction direction;
        bool invertsHorizontally, invertsVertically;
        bool isVertical;
        int start, end;
    } cases[] = {{false, Direction::Upright, false, false, false, 10, 110},
                 {false, Direction::Turned90, false, false, true, 20, 70},
                 {false, Direction::Turned180, false, false, false, 110, 10},
                 {false, Direction::Turned270, false, false, true, 70, 20},
                 {true, Direction::Upright, false, false, true, 70, 20},
                 {true, Direction::Turned90, false, false, false, 10, 110},
                 {true, Direction::Upright, false, true, true, 20, 70},
                 {true, Direction::Upright, true, false, true, 70, 20},
                 {false, Direction::Upright, true, false, false, 110, 10},
                 {false, Direction(77), false, false, false, 10, 110}};
    for (const auto& each : cases) {
        SCOPED_TRACE(&each - cases);
        ColourGradient gradient;
        gradient.direction = each.direction;
        const auto span = GradientSpan::fillAxis({.x = 10,
                                                  .y = 20,
                                                  .width = 100,
                                                  .height = 50,
                                                  .isVertical = each.isVerticalGauge,
                                                  .invertsHorizontally = each.invertsHorizontally,
                                                  .invertsVertically = each.invertsVertically},
                                                 &gradient);
        EXPECT_EQ(span.isVertical, each.isVertical);
        EXPECT_EQ(std::pair(span.startPixel, span.endPixel), std::pair(each.start, each.end));
        EXPECT_EQ(span.firstPixel, std::min(each.start, each.end));
        EXPECT_EQ(span.lastPixel, std::max(each.start, each.end));
    }
}

TEST(GradientSpans, MapPixelsThroughBothRanges) {
    ColourGradient gradient;
    gradient.setStyle(ColourGradient::Style::Monochrome);
    gradient.start = 4000;
    gradient.end = 8000;
    GradientSpan::Geometry bar{.gaugeRange = {0, 8000}, .width = 100};
    // Pixel 75 of 100 stands for 6000 on the gauge, and (6000 - 4000) / (8000 - 4000) is 0.5.
    // Without a gradient the position is plainly 75 / 100.
    EXPECT_DOUBLE_EQ(GradientSpan::fillAxis(bar, &gradient).positionAt(75), 0.5);
    EXPECT_DOUBLE_EQ(GradientSpan::fillAxis(bar).positionAt(75), 0.75);
    gradient.useGaugeRange = true;
    // The last pixel now stands for 4000, half of the gauge range that the gradient follows, so
    // its red is half of 255, cut to 127. Both end pixels count, hence 101 colours.
    bar.drawnRange = {0, 4000};
    const auto colours = GradientSpan::fillAxis(bar, &gradient).colours(gradient);
    ASSERT_EQ(colours.size(), 101u);
    EXPECT_EQ(colours.front().red, 0);
    EXPECT_EQ(colours.back().red, 127);

    // An empty range or a zero width leaves nothing to divide by and gives position 0; a span that
    // ends before it starts still yields one colour.
    EXPECT_EQ(GradientSpan::fillAxis({.gaugeRange = {5, 5}, .width = 100}).positionAt(40), 0);
    EXPECT_EQ(GradientSpan::fillAxis({.x = 3}).positionAt(40), 0);
    EXPECT_EQ((GradientSpan{.firstPixel = 9, .lastPixel = 2}).colours(gradient).size(), 1u);
}

} // namespace
