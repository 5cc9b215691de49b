/*
 * Projects a track's outline and lines onto a plane that touches the ground at the first outline
 * point, and collects their bounds on the way. Without an outline, everything stays empty, even if
 * there are lines.
 */
#include "features/tracks/track_outline.h"

#include <algorithm>
#include <cmath>

double TrackOutline::Bounds::extent() const {
    return std::max(northEast.east - southWest.east, northEast.north - southWest.north);
}

TrackOutline::TrackOutline(const TrackDefinition& track) {
    if (track.outline.empty()) return;
    const TangentPlane ground(track.outline.front());
    for (const GeoPoint& point : track.outline) points.push_back(add(point, ground));
    for (const TrackLine& line : track.lines) {
        const PlanePoint first = add(line.first, ground), second = add(line.second, ground);
        // The direction is a unit vector to the east and north: a heading of 90° gives (1, 0).
        crossings.push_back({line.kind,
                             {(first.east + second.east) / 2, (first.north + second.north) / 2},
                             {std::sin(line.heading), std::cos(line.heading)}});
    }
}

PlanePoint TrackOutline::add(const GeoPoint& point, const TangentPlane& ground) {
    const PlanePoint place = ground.project(point);
    if (!box) box = {place, place};
    box->southWest = {std::min(box->southWest.east, place.east), std::min(box->southWest.north, place.north)};
    box->northEast = {std::max(box->northEast.east, place.east), std::max(box->northEast.north, place.north)};
    return place;
}

std::optional<TrackOutline::Bounds> TrackOutline::bounds() const {
    // Both sides must be longer than zero, so a path exactly from south to north has no bounds.
    // The negated comparisons also refuse NaN.
    if (!box || !(box->northEast.east > box->southWest.east) ||
        !(box->northEast.north > box->southWest.north))
        return {};
    return box;
}
