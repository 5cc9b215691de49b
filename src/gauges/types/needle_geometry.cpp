/*
 * Turns values into angles and angles into pixels for needles and arcs, and computes the
 * rectangles they can cover. A caller usually passes the result of sweepTo() to needleAt() or to a
 * ring drawing call. The functions don't change the geometry they are called on; the two fitting
 * functions return altered copies.
 */
#include "gauges/types/needle_geometry.h"

#include <algorithm>
#include <cmath>

#include <agg_basics.h>

#include "gauges/types/bar_scale.h"

// At a quarter turn the point lies left of the centre. A negative radius gives the point on the
// opposite side.
wxRealPoint pointAround(wxRealPoint centre, double radius, double radians) {
    return {centre.x - radius * std::sin(radians), centre.y + radius * std::cos(radians)};
}

wxPoint truncateToPixels(wxRealPoint point) {
    return {truncateToPixels(point.x), truncateToPixels(point.y)};
}

uint16_t withinOneTurn(uint16_t degrees) {
    return std::min<uint16_t>(degrees, 360);
}

NeedleGeometry::Sweep NeedleGeometry::sweepTo(double value, double startValue, double endValue) const {
    constexpr double radiansPerDegree = 11.0 / 630; // displays use 22/7 for pi
    // Gives an empty scale a length of 1, so the divisions below have no zero divisor.
    if (startValue == endValue) endValue = startValue + 1;
    const bool rises = !(startValue > endValue);
    const double low = rises ? startValue : endValue;
    const double high = rises ? endValue : startValue;
    const int degrees = endAngle - startAngle + (endAngle < startAngle ? 360 : 0);
    const double perDegree = degrees != 0 ? (high - low) / degrees : 1;
    // Limits the value to the scale and rounds it to whole degrees. For 0 to 1000 over 320 degrees
    // one degree is 3.125, so 501 becomes 160 degrees, or 500.
    const double shown = std::trunc(std::max(low, std::min(value, high)) / perDegree + 0.5) * perDegree;

    // A falling scale has its lower end at endAngle, and the sweep runs back from there.
    const double from = ((rises ? startAngle : endAngle) + turn) * radiansPerDegree;
    const double way = (shown - low) * (degrees * radiansPerDegree) / (high - low);
    if (!std::isfinite(way)) return {from, from};
    return {from, rises ? from + way : from - way};
}

std::array<wxPoint, 3> NeedleGeometry::needleAt(double radians) const {
    const wxRealPoint base = pointAround(centre, offset, radians);
    const double side = baseWidth < 2 ? 0 : baseWidth;
    const wxRealPoint across(side * std::cos(radians), side * std::sin(radians));
    return {truncateToPixels(base - across), truncateToPixels(pointAround(centre, length, radians)),
            truncateToPixels(base + across)};
}

wxRect NeedleGeometry::hubRect() const {
    const int radius = baseWidth + 3;
    return {centre.x - radius, centre.y - radius, 2 * radius, 2 * radius};
}

wxRect NeedleGeometry::arcBounds(int radius, int from, int to) const {
    if (to < from) to += 360;
    const auto pixelAt = [&](int degrees) {
        return wxRect(truncateToPixels(pointAround(centre, radius, agg::deg2rad(degrees))), wxSize(1, 1));
    };
    wxRect bounds = pixelAt(from).Union(pixelAt(to));
    // An arc reaches farthest at its ends or where it crosses an axis, so from 20 to 340 the
    // points at 90, 180 and 270 are added. Rounding down keeps this right for a negative start.
    for (int axis = (int(std::floor(from / 90.0)) + 1) * 90; axis < to; axis += 90)
        bounds.Union(pixelAt(axis));
    return bounds;
}

wxRect NeedleGeometry::sweepBounds() const {
    const double ownTurn = std::isfinite(turn) ? std::fmod(turn, 360) : 0;
    const auto shiftedBounds = [&](int radius, double shift) {
        // Rounding both ends could make them equal after nearly a whole turn.
        const int from = int(startAngle + ownTurn + shift);
        return arcBounds(radius, from, from + endAngle - startAngle);
    };
    const double margin = agg::rad2deg(std::atan2(baseWidth, offset));
    return shiftedBounds(length, 0)
        .Union(shiftedBounds(offset, -margin))
        .Union(shiftedBounds(offset, margin));
}

NeedleGeometry NeedleGeometry::needleFittedTo(wxSize size) const {
    NeedleGeometry fitted = *this;
    fitted.centre = {size.x / 2, size.y / 2};
    const int room = std::min(fitted.centre.x, fitted.centre.y);
    // If the offset exceeds the room, the tip goes one pixel beyond it: room 10 and offset 15 give
    // length 16.
    fitted.length = room < offset ? offset + 1 : room;
    return fitted;
}

NeedleGeometry NeedleGeometry::arcFittedTo(wxSize size) const {
    NeedleGeometry fitted = *this;
    fitted.centre = {size.x / 2, size.y / 2};
    // The thickness has priority. An arc 10 thick gets radii 10 and 20 in a 40 by 40 gauge, but 0
    // and 10 in a 16 by 16 one, where it exceeds the room.
    fitted.length = std::max(thickness(), std::min(fitted.centre.x, fitted.centre.y));
    fitted.offset = fitted.length - thickness();
    return fitted;
}
