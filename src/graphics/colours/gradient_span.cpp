/*
 * Converts pixels to gradient positions in two steps: from the pixel to a number of the drawn
 * range, and from there to a position in the gradient's range. `fillAxis` settles the direction
 * and both ranges once, and the other methods work on the span that it returns.
 */
#include "graphics/colours/gradient_span.h"

#include <algorithm>
#include <array>
#include <utility>

#include <wx/gdicmn.h>

using Direction = ColourGradient::Direction;

Direction combineDirection(Direction direction, Direction base) {
    static constexpr std::array byTurns = {Direction::Upright, Direction::Turned90, Direction::Turned180,
                                           Direction::Turned270};
    // An invalid direction counts as a full turn.
    const auto turnsOf = [](Direction each) { return std::ranges::find(byTurns, each) - byTurns.begin(); };
    // `Turned270` and `Turned180` are 3 + 2 = 5 quarter turns; 5 % 4 = 1 gives `Turned90`.
    return byTurns[(turnsOf(direction) + turnsOf(base)) % byTurns.size()];
}

GradientSpan GradientSpan::fillAxis(const Geometry& geometry, const ColourGradient* gradient) {
    // A gradient that uses the range of its preset already holds this range.
    const ColourGradient::Range range =
        gradient ? gradient->rangeOn(geometry.gaugeRange, gradient) : geometry.gaugeRange;
    const ColourGradient::Range drawn =
        geometry.drawnRange.start != geometry.drawnRange.end ? geometry.drawnRange : geometry.gaugeRange;
    const Direction base = geometry.isVertical ? Direction::Upright : Direction::Turned90;
    const Direction direction = gradient ? combineDirection(gradient->direction, base) : base;

    const bool isVertical = direction == Direction::Upright || direction == Direction::Turned180;
    // The casts wrap to 16 bits, so 40000 becomes -25536.
    int start = static_cast<int16_t>(isVertical ? geometry.y : geometry.x);
    int end =
        static_cast<int16_t>(start + static_cast<int16_t>(isVertical ? geometry.height : geometry.width));
    // Since y grows downwards, an upright gradient starts at the larger pixel. With y = 10 and a
    // height of 100, it runs from 110 to 10. An inversion on the same axis cancels the swap.
    const bool runsBackwards = direction == Direction::Upright || direction == Direction::Turned270;
    const bool isInverted = isVertical ? geometry.invertsVertically : geometry.invertsHorizontally;
    if (runsBackwards != isInverted) std::swap(start, end);

    return {.startValue = drawn.start,
            .endValue = drawn.end,
            .rangeMinimum = range.start,
            .rangeMaximum = range.end,
            .startPixel = start,
            .endPixel = end,
            .firstPixel = std::min(start, end),
            .lastPixel = std::max(start, end),
            .isVertical = isVertical};
}

GradientSpan spanOver(const wxRect& rect, const ColourGradient& gradient) {
    // The geometry isn't vertical, so an upright gradient runs from left to right here.
    return GradientSpan::fillAxis({.x = rect.x, .y = rect.y, .width = rect.width, .height = rect.height},
                                  &gradient);
}

double GradientSpan::positionAt(int pixel) const {
    // Either equality would cause a division by zero below.
    if (startPixel == endPixel || rangeMinimum == rangeMaximum) return 0;
    // For pixels 110 to 10 and numbers 0 to 100, pixel 60 has the number 50. In a range from 0 to
    // 200, that is position 0.25. Positions outside 0 to 1 are not clamped here.
    const double value =
        startValue + (pixel - startPixel) * (endValue - startValue) / (endPixel - startPixel);
    return (value - rangeMinimum) / (rangeMaximum - rangeMinimum);
}

std::vector<quor::ColourRgba> GradientSpan::colours(const ColourGradient& gradient) const {
    // Both ends are included, so a width of 100 gives 101 colours. The first entry belongs to
    // `firstPixel`, even if the gradient starts at the other end.
    std::vector<quor::ColourRgba> table(std::max(1, lastPixel - firstPixel + 1));
    int pixel = firstPixel;
    for (quor::ColourRgba& colour : table) colour = colourAt(gradient, pixel++);
    return table;
}
