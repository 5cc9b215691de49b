/*
 * Turns the description of a figure into a path. Each figure is built around the origin, so that
 * it can be rotated about its own middle, and is then moved so that the box's top left corner is
 * the origin.
 */
#include "gauges/types/shape_outline.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <agg_ellipse.h>
#include <agg_rounded_rect.h>
#include <agg_trans_affine.h>

#include "widgets/graphics/rounded_polygon.h"

namespace {

// std::clamp would pass NaN on, so it becomes 0 first. Infinite lengths end at the limits.
double reachableLength(double length) {
    return std::isnan(length) ? 0 : std::clamp<double>(length, INT16_MIN, INT16_MAX);
}

// The longer side of the box gives the length, and negative y is up. For 80 x 40 with 30 percent
// and a ratio of 1, the half length is 40 and the half width 12. The head then reaches from the
// tip at y = -40 to the shoulder at 12 - 40 = -28.
std::array<agg::point_d, 5> markerCorners(const ShapeOutline& marker) {
    const double halfLength = std::max(marker.size.x, marker.size.y) / 2.0;
    const double halfWidth = reachableLength(marker.widthPercent * 0.01 * halfLength);
    const double shoulder = reachableLength(halfWidth * marker.aspectRatio) - halfLength;
    return {{{-halfWidth, shoulder},
             {0, -halfLength},
             {halfWidth, shoulder},
             {halfWidth, halfLength},
             {-halfWidth, halfLength}}};
}

} // namespace

agg::path_storage ShapeOutline::path() const {
    const double right = size.x / 2.0;
    const double bottom = size.y / 2.0;
    agg::path_storage figure;
    if (type == ShapeType::Rectangle) {
        const agg::point_d corners[] = {
            {-right, -bottom}, {right, -bottom}, {right, bottom}, {-right, bottom}};
        qwx::roundedPolygonPath(corners, 0, figure);
    } else if (type == ShapeType::Ellipse) {
        agg::ellipse ellipse(0, 0, right, bottom);
        figure.concat_path(ellipse);
    } else if (type == ShapeType::RoundedRectangle) {
        // The radius is limited to half the shorter side: in a box of 100 x 40, a radius of 30
        // becomes 20. A negative one becomes 0.
        agg::rounded_rect rounded(-right, -bottom, right, bottom,
                                  std::max(0.0, std::min({double(cornerRadius), right, bottom})));
        figure.concat_path(rounded);
    } else if (type == ShapeType::Marker) {
        qwx::roundedPolygonPath(markerCorners(*this), cornerRadius, figure);
    }
    // Whole turns are dropped, so 450 degrees turn the figure by 90. An infinite angle or NaN
    // means no rotation.
    const double turn = std::isfinite(degrees) ? agg::deg2rad(std::fmod(degrees, 360)) : 0;
    // The left factor is applied first. In the other order, the figure would swing around the
    // corner of the box.
    figure.transform_all_paths(agg::trans_affine_rotation(turn) *
                               agg::trans_affine_translation(right, bottom));
    return figure;
}
