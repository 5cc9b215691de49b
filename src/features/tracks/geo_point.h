#pragma once

#include <numbers>

/// A place on the earth, or above it.
struct GeoPoint {
    double longitude = 0; ///< in radians, positive to the east
    double latitude = 0;  ///< in radians, positive to the north
    double altitude = 0;  ///< in metres
};

constexpr double radiansPerDegree = std::numbers::pi / 180;

/// A place in metres from the earth's centre. The axes go through the equator at 0° and at 90° east, and
/// through the north pole.
struct EarthCentredPoint {
    double x = 0;
    double y = 0;
    double z = 0;
};

/// A place or a distance on flat ground, in metres.
struct PlanePoint {
    double east = 0;
    double north = 0;
};

/// The shape of the earth, given by its half axes in metres.
class Ellipsoid {
  public:
    constexpr Ellipsoid(double equatorial, double polar) : equatorial(equatorial), polar(polar) {}

    EarthCentredPoint toCartesian(const GeoPoint& point) const;
    GeoPoint toGeodetic(const EarthCentredPoint& point) const;

  private:
    double equatorial;
    double polar;
};

/// The ellipsoid of satellite navigation.
inline constexpr Ellipsoid wgs84(6378137.0, 6356752.3142);

/// The plane that touches the earth at one point. Within a circuit, distances on the plane differ from those
/// on the earth by millimetres.
class TangentPlane {
  public:
    explicit TangentPlane(const GeoPoint& origin);

    PlanePoint project(const GeoPoint& point) const;
    GeoPoint unproject(PlanePoint point) const;

  private:
    EarthCentredPoint origin;
    EarthCentredPoint east;
    EarthCentredPoint north;
};
