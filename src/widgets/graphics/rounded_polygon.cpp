/*
 * Turns a list of points into a closed path, replacing each corner by a short run of lines along
 * an arc. For each point, the directions to its two neighbours give the angle, and from it the
 * arc's centre, ends and radius. The lines between the arcs need no code of their own: each arc's
 * first point is joined to the end of the previous one.
 */
#include "widgets/graphics/rounded_polygon.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace qwx {

namespace {

using agg::point_d;

point_d moved(const point_d& from, const point_d& direction, double distance) {
    return {from.x + direction.x * distance, from.y + direction.y * distance};
}

// The first point must start the path, whichever corner yields it; lines need a present position.
void append(agg::path_storage& path, const point_d& point) {
    path.total_vertices() == 0 ? path.move_to(point.x, point.y) : path.line_to(point.x, point.y);
}

double angleAt(const point_d& centre, const point_d& point) {
    return std::atan2(point.y - centre.y, point.x - centre.x);
}

void appendCorner(agg::path_storage& path, const point_d& previous, const point_d& corner,
                  const point_d& next, double radius) {
    constexpr double shortest = 1e-8;
    const double before = std::hypot(previous.x - corner.x, previous.y - corner.y);
    const double after = std::hypot(next.x - corner.x, next.y - corner.y);
    if (before <= shortest || after <= shortest) return;
    const point_d back{(previous.x - corner.x) / before, (previous.y - corner.y) / before};
    const point_d ahead{(next.x - corner.x) / after, (next.y - corner.y) / after};
    // Half the angle between the edges. Clamping matters because rounding may push the product
    // slightly beyond 1, where `acos` gives NaN.
    const double half = std::acos(std::clamp(back.x * ahead.x + back.y * ahead.y, -1.0, 1.0)) / 2;

    constexpr double nearlyStraight = 1e-6; // no arc fits if the edges are in line, or turn back
    if (half < nearlyStraight || half > std::numbers::pi / 2 - nearlyStraight) return append(path, corner);

    // Limits the arc to half of the shorter edge. In a square with sides of 10 and a radius of 20,
    // `half` is 45 degrees, so the radius becomes 5 and neighbouring arcs meet in the middle of an
    // edge.
    const double fitting = std::min(std::min(before, after) * 0.5 * std::tan(half), radius);
    const double distance = fitting / std::tan(half);
    const point_d start = moved(corner, back, distance);
    const point_d end = moved(corner, ahead, distance);
    const point_d middle{back.x + ahead.x, back.y + ahead.y};
    // The centre lies on the bisector. Dividing by the length of `middle` makes it a unit vector;
    // for radius 5 and a right angle, the centre is 7.07 from the corner.
    const point_d centre = moved(corner, middle, fitting / std::sin(half) / std::hypot(middle.x, middle.y));
    append(path, start);
    const double startAngle = angleAt(centre, start);
    // Takes the short way round, in either direction: from 170 to -170 degrees the difference is
    // -340, which becomes a turn of 20.
    const double turn = std::remainder(angleAt(centre, end) - startAngle, 2 * std::numbers::pi);
    appendArcPoints(path, centre.x, centre.y, startAngle, startAngle + turn, fitting);
}

} // namespace

void appendArcPoints(agg::path_storage& path, double centreX, double centreY, double startAngle,
                     double endAngle, double radius) {
    constexpr int steps = 8;
    // Step 0 is left out because the path already ends there; the last step lands on the end
    // angle.
    for (int step = 1; step <= steps; ++step) {
        const double angle = startAngle + (endAngle - startAngle) * step / steps;
        path.line_to(centreX + radius * std::cos(angle), centreY + radius * std::sin(angle));
    }
}

void roundedPolygonPath(std::span<const agg::point_d> points, double radius, agg::path_storage& path) {
    path.remove_all();
    const size_t count = points.size();
    for (size_t i = 0; i < count; ++i) {
        // Without three points or a positive radius, the points are used as they are. The negated
        // comparison also catches NaN.
        if (count < 3 || !(radius > 0))
            append(path, points[i]);
        else
            appendCorner(path, points[(i + count - 1) % count], points[i], points[(i + 1) % count], radius);
    }
    path.close_polygon();
}

} // namespace qwx
