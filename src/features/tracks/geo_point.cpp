/*
 * Converts between geographic coordinates, earth-centred coordinates and a flat plane around one
 * point. TangentPlane uses the wgs84 ellipsoid in both directions: project() measures the offset
 * from the origin along the unit vectors east and north, and unproject() adds these vectors back
 * before it converts. The height above the plane is dropped, so a round trip does not keep the
 * altitude.
 */
#include "features/tracks/geo_point.h"

#include <cmath>

EarthCentredPoint Ellipsoid::toCartesian(const GeoPoint& point) const {
    const double flatness = polar * polar / (equatorial * equatorial);
    const double sine = std::sin(point.latitude);
    // The distance from the surface to the earth's axis along the vertical: equatorial where sine
    // is 0, and equatorial² / polar at the poles.
    const double normal = equatorial / std::sqrt(1 - (1 - flatness) * sine * sine);
    const double fromAxis = (normal + point.altitude) * std::cos(point.latitude);
    return {fromAxis * std::cos(point.longitude), fromAxis * std::sin(point.longitude),
            (normal * flatness + point.altitude) * sine};
}

GeoPoint Ellipsoid::toGeodetic(const EarthCentredPoint& point) const {
    const double fromAxis = std::hypot(point.x, point.y);
    // At the centre the latitude is undefined and the divisor of bend becomes 0, so a fixed answer
    // is returned.
    if (fromAxis <= 1e-5 && std::abs(point.z) < 1e-7) return {0, 0, -equatorial};
    // Calculates the reduced latitude by two steps of Newton's method.
    const double start = std::atan2(point.z * polar, fromAxis * equatorial);
    const double bend =
        (equatorial * equatorial - polar * polar) / std::hypot(point.z * polar, fromAxis * equatorial);
    double reduced = std::atan2(point.z * equatorial, fromAxis * polar);
    // Calculated once at the starting value and used for both steps.
    const double slope = 2 * (std::cos(reduced - start) - bend * std::cos(2 * reduced));
    for (int step = 0; step < 2; ++step)
        reduced -= (2 * std::sin(reduced - start) - bend * std::sin(2 * reduced)) / slope;

    const double latitude = std::atan(equatorial / polar * std::tan(reduced));
    return {std::atan2(point.y, point.x), latitude,
            std::cos(latitude) * (fromAxis - equatorial * std::cos(reduced)) +
                std::sin(latitude) * (point.z - polar * std::sin(reduced))};
}

TangentPlane::TangentPlane(const GeoPoint& point)
    : origin(wgs84.toCartesian(point)),
      east{-std::sin(point.longitude), std::cos(point.longitude), 0},
      north{-std::sin(point.latitude) * std::cos(point.longitude),
            -std::sin(point.latitude) * std::sin(point.longitude), std::cos(point.latitude)} {}

PlanePoint TangentPlane::project(const GeoPoint& point) const {
    const EarthCentredPoint place = wgs84.toCartesian(point);
    const double x = place.x - origin.x, y = place.y - origin.y, z = place.z - origin.z;
    return {east.x * x + east.y * y, north.x * x + north.y * y + north.z * z};
}

// The result lies on the plane, not on the ground: with an origin at altitude 0, a point 1000 m
// away gets an altitude of about 0.08 m, from 1000² / (2 * 6378137).
GeoPoint TangentPlane::unproject(PlanePoint point) const {
    return wgs84.toGeodetic({origin.x + point.east * east.x + point.north * north.x,
                             origin.y + point.east * east.y + point.north * north.y,
                             origin.z + point.north * north.z});
}
