/*
 * Renders the LED states of a condition as a strip of squares and as text. Drawing and describing
 * both walk `leds` in order and look up each state again, so nothing about a condition is kept
 * between calls. In both, the flash colour counts only while the flash rate isn't 0. Colours come
 * from the layout's whole list, not from the "OFF" and "ON" list that LEDStatesModel offers for a
 * single-coloured LED.
 */
#include "features/leds/led_states_painter.h"

#include <wx/dc.h>

#include "features/leds/led_states_model.h"
#include "framework/base/string_list.h"

namespace {

// Spaces the colours evenly, leaving out channel-driven ones, which have no fixed colour to show.
// With five stops, the inner three lie at 0.25, 0.5 and 0.75. A single stop serves as both ends.
qwx::Gradient gradientThrough(const LEDColourModel& colours) {
    std::vector<quor::ColourRgba> stops;
    for (const LEDColour& colour : colours.rows())
        if (!colour.channelDriven) stops.push_back(colour.rgba);
    if (stops.empty()) return {};
    qwx::Gradient gradient(stops.front(), stops.back());
    for (size_t stop = 1; stop + 1 < stops.size(); ++stop)
        gradient.addStop(stops[stop], double(stop) / double(stops.size() - 1));
    return gradient;
}

void fillWith(wxDC& dc, quor::ColourRgba colour) {
    dc.SetPen(*wxTRANSPARENT_PEN);
    dc.SetBrush(wxBrush(wxColour(colour.red, colour.green, colour.blue)));
}

} // namespace

// `allColours` is computed from `colours`, so it must stay declared after it. Each entry in
// `names` belongs to the LED at the same position in `leds`.
LEDStatesPainter::LEDStatesPainter(const LedLayout& layout)
    : leds(layout.ruleEditable), colours(layout), allColours(gradientThrough(colours)) {
    for (const uint8_t led : leds) names.push_back(layout.items.at(led).name);
}

wxRect LEDStatesPainter::squareAt(const wxRect& area, int place) const {
    constexpr int gap = 2;
    constexpr int leastSize = 8;
    // Dividing by one more than the number of LEDs leaves a spare place at the end. For nine LEDs
    // in an area of 200 by 30, the share is 198 / 10 - 2 = 17, which replaces the 24 that the
    // height allows. A negative share, as in an area without width, leaves the size to the height.
    const int share = (area.width - gap) / (int(leds.size()) + 1) - gap;
    int size = 4 * area.height / 5;
    if (size > share && share >= 0) size = std::max(share, leastSize);
    return {area.x + gap + place * (size + gap), area.y + (area.height - size) / 2, size, size};
}

void LEDStatesPainter::draw(wxDC& dc, const wxRect& area, const SetupItem& condition) const {
    const wxDCClipper clipper(dc, area);
    for (size_t place = 0; place < leds.size(); ++place) {
        const wxRect square = squareAt(area, int(place));
        fillSquare(dc, square, findLedState(condition, leds[place]).get());
        // The outline comes after the filling, which would cover it. Pen and brush are set for
        // each square because fillSquare() changes them.
        dc.SetPen(wxPen(wxColour(127, 127, 127)));
        dc.SetBrush(*wxTRANSPARENT_BRUSH);
        dc.DrawRectangle(square);
    }
}

quor::String LEDStatesPainter::describe(const SetupItem& condition) const {
    const auto shownBy = [&](size_t place) {
        const auto state = findLedState(condition, leds[place]);
        if (!state) return quor::String();
        const auto code = state->getValueOr<uint16_t>(VID_FILL_COLOUR, 0);
        const auto flash = state->getValueOr<uint16_t>(VID_MILLISECS, 0)
                               ? state->getValueOr<uint16_t>(VID_FLASH_COLOUR, 0)
                               : code;
        if (code == 0 && flash == 0) return quor::String();
        const quor::String name = colours.entryOfCode(code).name;
        return flash == code ? name : name + " / " + colours.entryOfCode(flash).name;
    };
    quor::StringList lines;
    // Joins neighbours with the same text into one line. Red, red, off, red gives a line for the
    // first two and one for the fourth, as the LED that is off ends the run.
    for (size_t first = 0, next = 0; first < leds.size(); first = next) {
        const quor::String shown = shownBy(first);
        for (next = first + 1; next < leds.size() && shownBy(next) == shown;) ++next;
        if (shown.empty()) continue;
        const quor::String last = next - first > 1 ? " - " + names[next - 1] : quor::String();
        lines.push_back(names[first] + last + ": " + shown);
    }
    return quor::join(lines, "\n");
}

void LEDStatesPainter::fillSquare(wxDC& dc, const wxRect& square, const SetupItem* state) const {
    const auto valueOf = [state](uint16_t vid) { return state ? state->getValueOr<uint16_t>(vid, 0) : 0; };
    const LEDColour colour = colours.entryOfCode(uint16_t(valueOf(VID_FILL_COLOUR)));
    const LEDColour flash =
        valueOf(VID_MILLISECS) ? colours.entryOfCode(uint16_t(valueOf(VID_FLASH_COLOUR))) : colour;
    // If either colour is channel-driven, the gradient fills the whole square first, and the plain
    // colour then covers one half. That is the upper left half if the flash colour is the
    // channel-driven one, so the gradient stays visible at the lower right.
    if (colour.channelDriven || flash.channelDriven) {
        qwx::drawGradientStrip(dc, square, allColours);
    } else {
        fillWith(dc, colour.rgba);
        dc.DrawRectangle(square);
    }
    if (flash.code == colour.code || (colour.channelDriven && flash.channelDriven)) return;

    // Draws the half in the other colour.
    const wxPoint half[] = {square.GetBottomLeft(), square.GetTopRight(),
                            flash.channelDriven ? square.GetTopLeft() : square.GetBottomRight()};
    fillWith(dc, flash.channelDriven ? colour.rgba : flash.rgba);
    dc.DrawPolygon(int(std::size(half)), half);
}
