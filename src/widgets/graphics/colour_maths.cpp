/*
 * Converts colours between RGB, HSL and HSV, mixes two colours, and picks a text colour for a
 * background. The HSL conversions are calculated here with all values from 0 to 1, while the HSV
 * ones use those of `wxImage` and change only the unit of the hue.
 */
#include "widgets/graphics/colour_maths.h"

#include <algorithm>
#include <cmath>

namespace qwx {

namespace {

// `range` is the largest minus the smallest value and must not be 0. Adding 6 keeps reds that lean
// to blue from being negative: red 1, green 0 and blue 0.5 give (-0.5 + 6) / 6, about 0.92.
double hueOf(double red, double green, double blue, double range) {
    const double largest = std::max({red, green, blue});
    if (largest == red) return ((green - blue) / range + (green < blue ? 6 : 0)) / 6;
    if (largest == green) return ((blue - red) / range + 2) / 6;
    return ((red - green) / range + 4) / 6;
}

/// Returns red, green or blue. `place` is the hue for green, a third more for red, a third less for blue.
unsigned char channel(double low, double high, double place) {
    // A hue from 0 to 1, moved by a third, is at most one turn outside the range, so one
    // correction is enough.
    if (place < 0) place += 1;
    if (place > 1) place -= 1;
    double value = low;
    if (place < 1.0 / 6) {
        value = low + (high - low) * 6 * place;
    } else if (place < 1.0 / 2) {
        value = high;
    } else if (place < 2.0 / 3) {
        value = low + (high - low) * (2.0 / 3 - place) * 6;
    }
    return static_cast<unsigned char>(std::lround(value * 255));
}

} // namespace

HslColour rgbToHsl(wxImage::RGBValue colour) {
    const double red = colour.red / 255.0;
    const double green = colour.green / 255.0;
    const double blue = colour.blue / 255.0;
    const auto [smallest, largest] = std::minmax({red, green, blue});
    const double sum = largest + smallest;
    const double range = largest - smallest;
    // Greys return early, as the divisions by `range` and, for white, by 2 - `sum` would be by
    // zero.
    if (range == 0) return {0, 0, sum / 2};
    return {hueOf(red, green, blue, range), range / (sum <= 1 ? sum : 2 - sum), sum / 2};
}

// `low` and `high` are the smallest and largest channel, and the lightness is halfway between
// them. Hue 0, saturation 1 and lightness 0.6 give 1 and 0.2, so red is 255, and green and blue
// are 51. Saturation 0 makes both equal, which is a grey.
wxImage::RGBValue hslToRgb(const HslColour& colour) {
    const auto [hue, saturation, lightness] = colour;
    const double high =
        lightness < 0.5 ? lightness * (1 + saturation) : lightness + saturation - lightness * saturation;
    const double low = 2 * lightness - high;
    return {channel(low, high, hue + 1.0 / 3), channel(low, high, hue), channel(low, high, hue - 1.0 / 3)};
}

HsvColour rgbToHsv(const wxColour& colour) {
    const wxImage::HSVValue hsv = wxImage::RGBtoHSV({colour.Red(), colour.Green(), colour.Blue()});
    return {hsv.hue * 360, hsv.saturation, hsv.value};
}

wxColour hsvToRgb(const HsvColour& colour) {
    // Only the fraction of a turn is kept, also for negative hues: 370 becomes 10 degrees, and -90
    // becomes 270.
    const double turns = colour.hue / 360;
    const auto rgb = wxImage::HSVtoRGB({turns - std::floor(turns), colour.saturation, colour.value});
    return {rgb.red, rgb.green, rgb.blue};
}

// Alpha is mixed too. Fractions are cut off, so halfway from 0 to 255 is 127. The share must be
// from 0 to 1, or a channel may not fit its type.
wxColour mixColours(const wxColour& first, const wxColour& second, double share) {
    const auto mix = [share](int from, int to) {
        return static_cast<unsigned char>(from + (to - from) * share);
    };
    return {mix(first.Red(), second.Red()), mix(first.Green(), second.Green()),
            mix(first.Blue(), second.Blue()), mix(first.Alpha(), second.Alpha())};
}

// The weights add up to 1, so the luminance is from 0 to 255. Pure green has 149 and gets black;
// pure red has 76 and gets white. Alpha is ignored.
wxColour readableColourOn(const wxColour& fill) {
    const int luminance = static_cast<int>(0.299 * fill.Red() + 0.587 * fill.Green() + 0.114 * fill.Blue());
    return luminance > 127 ? *wxBLACK : *wxWHITE;
}

} // namespace qwx
