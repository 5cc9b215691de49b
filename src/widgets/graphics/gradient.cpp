/*
 * Interpolates colours between sorted stops and paints them column by column. `colourAt` finds the
 * neighbours of a position by binary search, which works only while `addStop` keeps the order.
 * Theme colours are resolved at each call, so repainting is enough to show a new theme.
 */
#include "widgets/graphics/gradient.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include <wx/dc.h>

namespace qwx {

Gradient::Gradient(const SmartColour& first, const SmartColour& last, double bias)
    : stops{{first, 0, bias}, {last, 1}} {}

int Gradient::addStop(const SmartColour& colour, double position) {
    const double place = std::clamp(position, 0.0, 1.0);
    const auto next = std::ranges::upper_bound(stops, place, {}, &Stop::position);
    // The index must be taken before the insertion, which invalidates `next`.
    const int index = int(next - stops.begin());
    stops.insert(next, {colour, place});
    return index;
}

quor::ColourRgba Gradient::colourAt(double position) const {
    // Comparisons with NaN are false, so the search below would end at the first stop and return
    // its colour.
    if (std::isnan(position)) return SmartColour().colour();
    const auto next = std::ranges::lower_bound(stops, position, {}, &Stop::position);
    if (next == stops.begin()) return next->colour.colour();
    if (next == stops.end()) return stops.back().colour.colour();

    const Stop& before = *std::prev(next);
    // The divisor can't be zero: `lower_bound` ensures that `before` lies below the position and
    // `next` at or above it.
    const double way = (position - before.position) / (next->position - before.position);
    // The curve passes through `bias` half-way. With a bias of 0.25 and `way` 0.5, the divisor is
    // -0.5 * -3 + 0.5 = 2, which gives 0.25. With 0.5 the divisor is 1, so the transition is
    // linear.
    const double share = way / ((way - 1) * (1 - 1 / before.bias) + way);
    const quor::ColourRgba from = before.colour.colour();
    const quor::ColourRgba to = next->colour.colour();
    const auto mix = [share](int first, int second) {
        return static_cast<unsigned char>(first + (second - first) * share);
    };
    return {mix(from.red, to.red), mix(from.green, to.green), mix(from.blue, to.blue),
            mix(from.alpha, to.alpha)};
}

void drawGradientStrip(wxDC& dc, const wxRect& area, const Gradient& gradient) {
    dc.SetPen(*wxTRANSPARENT_PEN);
    for (int column = 0; column < area.width; ++column) {
        dc.SetBrush(wxBrush(toWxColour(gradient.colourAt(double(column) / area.width))));
        dc.DrawRectangle(area.x + column, area.y, 1, area.height);
    }
}

void drawGradientSwatch(wxDC& dc, const wxRect& area, const Gradient& gradient, const wxColour& frame) {
    drawGradientStrip(dc, wxRect(area).Deflate(1), gradient);
    // Without a transparent brush, the frame's rectangle would cover the strip just painted.
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    dc.SetPen(wxPen(frame));
    dc.DrawRectangle(area);
}

} // namespace qwx
