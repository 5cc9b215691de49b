#pragma once

#include "framework/base/string.h"

// These two functions take an angle in radians, and return a text such as `50° 26'39.30" N`.

quor::String formatLatitude(double latitude);
quor::String formatLongitude(double longitude);

constexpr char latitudeHemisphere(double latitude) {
    return latitude >= 0 ? 'N' : 'S';
}
constexpr char longitudeHemisphere(double longitude) {
    return longitude >= 0 ? 'E' : 'W';
}
