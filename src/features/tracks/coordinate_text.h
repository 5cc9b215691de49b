#pragma once

#include "framework/base/string.h"

// Angles in radians as a navigator writes them, such as `50° 26'39.30" N`.

quor::String formatLatitude(double latitude);
quor::String formatLongitude(double longitude);

/// 'N' or 'S'; the equator is north.
constexpr char latitudeHemisphere(double latitude) {
    return latitude >= 0 ? 'N' : 'S';
}
/// 'E' or 'W'; the prime meridian is east.
constexpr char longitudeHemisphere(double longitude) {
    return longitude >= 0 ? 'E' : 'W';
}
