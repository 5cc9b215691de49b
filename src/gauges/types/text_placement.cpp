/*
 * Computes the size of a text and the places of its characters for each direction. The measures
 * are passed in, so no font is looked up here. Left, Up and Down give one run for each character,
 * while the other directions give a single run, with a transform if the text is mirrored or
 * turned. placedTextSize() and placeText() have to agree on which directions form a column and
 * which swap width and height.
 */
#include "gauges/types/text_placement.h"

#include <algorithm>
#include <ranges>

using quor::String;

namespace {

String textOfCharacter(wchar_t character) {
    return std::wstring(1, character);
}

// Starts with the last character and advances by each width. For "ABC" with widths 10, 8 and 9, C
// is at 0, B at 9 and A at 17.
std::vector<TextRun> placeBackwards(const String& text, const TextMeasures& font) {
    std::vector<TextRun> runs;
    int x = 0;
    for (const wchar_t character : text.view() | std::views::reverse) {
        runs.push_back({textOfCharacter(character), {x, 0}, {}});
        x += font.extentOf(runs.back().text).x;
    }
    return runs;
}

std::vector<TextRun> placeInColumn(const String& text, bool runsUp, const TextMeasures& font) {
    std::vector<TextRun> runs;
    // When the text runs up, its first character takes the lowest line: with three characters and
    // a line height of 10, they are at y = 20, 10 and 0.
    int line = runsUp ? int(text.view().size()) - 1 : 0;
    for (const wchar_t character : text.view()) {
        const String single = textOfCharacter(character);
        runs.push_back({single, {-(font.extentOf(single).x / 2), line * font.lineHeight}, {}});
        line += runsUp ? -1 : 1;
    }
    return runs;
}

} // namespace

// The halved width is rounded towards zero: a width of 15 gives -7 for Centre and -15 for Right.
int justificationOffset(GaugeJustify justify, int width) {
    return justify == GaugeJustify::Centre ? -(width / 2) : justify == GaugeJustify::Right ? -width : 0;
}

wxSize placedTextSize(const String& text, GaugeDirection direction, const TextMeasures& font) {
    using enum GaugeDirection;
    // A column is as wide as its widest character. Widths of 10 and 12 with a line height of 20
    // give a box of 12 by 40.
    if (direction == Up || direction == Down) {
        int widest = 0;
        for (const wchar_t character : text.view())
            widest = std::max(widest, font.extentOf(textOfCharacter(character)).x);
        return {widest, int(text.view().size()) * font.lineHeight};
    }
    const wxSize extent = font.extentOf(text);
    const bool isOnItsSide = direction == RotateClockwise || direction == RotateAnticlockwise;
    return isOnItsSide ? wxSize(extent.y, extent.x) : extent;
}

std::vector<TextRun> placeText(const String& text, GaugeDirection direction, const TextMeasures& font) {
    if (text.empty()) return {};
    const wxSize extent = font.extentOf(text);
    // Without a baseline, `above` is the full height and `below` is 0.
    const int above = font.baseline.value_or(extent.y);
    const int below = extent.y - above;
    // Places the text so that its baseline begins at `pen`, a point of the rotated box.
    const auto turned = [&](wxPoint pen, const agg::trans_affine& transform) {
        return std::vector<TextRun>{{text, {pen.x, pen.y - above}, transform}};
    };
    switch (direction) {
        case GaugeDirection::Right:
            break;
        case GaugeDirection::Left:
            return placeBackwards(text, font);
        case GaugeDirection::Up:
        case GaugeDirection::Down:
            return placeInColumn(text, direction == GaugeDirection::Up, font);
        case GaugeDirection::FlipX:
            return turned({extent.x, above}, {-1, 0, 0, 1, 0, 0});
        case GaugeDirection::FlipY:
            return turned({0, below}, {1, 0, 0, -1, 0, 0});
        case GaugeDirection::RotateClockwise:
            // The text runs downwards and its lower part points left, so the pen moves right by
            // `below`. With a height of 20 and a baseline at 15, it starts at x = 5.
            return turned({below, 0}, {0, 1, -1, 0, 0, 0});
        case GaugeDirection::RotateAnticlockwise:
            // The text runs upwards from the bottom of the box, with the part above the baseline
            // to the left of the pen.
            return turned({above, extent.x}, {0, -1, 1, 0, 0, 0});
        case GaugeDirection::Rotate180:
            return turned({extent.x, below}, {-1, 0, 0, -1, 0, 0});
    }
    // Right ends here, as would a number outside the enum.
    return {{text, {0, 0}, {}}};
}

template <>
const quor::EnumTraits<GaugeJustify>& quor::EnumTraits<GaugeJustify>::instance() {
    using enum GaugeJustify;
    static const EnumTraits traits(Left, {{Left, "Left"}, {Centre, "Centre"}, {Right, "Right"}});
    return traits;
}

template <>
const quor::EnumTraits<GaugeDirection>& quor::EnumTraits<GaugeDirection>::instance() {
    using enum GaugeDirection;
    // A new direction needs a name here, besides its handling in placedTextSize() and placeText().
    static const EnumTraits traits(Right, {{Right, "Right"},
                                           {Left, "Left"},
                                           {Up, "Up"},
                                           {Down, "Down"},
                                           {FlipX, "Flip X"},
                                           {FlipY, "Flip Y"},
                                           {RotateClockwise, "Rotate CW"},
                                           {RotateAnticlockwise, "Rotate CCW"},
                                           {Rotate180, "Rotate 180"}});
    return traits;
}
