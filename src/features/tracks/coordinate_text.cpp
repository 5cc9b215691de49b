/*
 * Writes an angle in radians as degrees, minutes and seconds, with a hemisphere letter in place of
 * the sign.
 */
#include "features/tracks/coordinate_text.h"

#include <cmath>

#include "features/tracks/geo_point.h"

namespace {

quor::String formatAngle(double angle, char hemisphere) {
    // Rounds first, as 59.999 seconds would otherwise be written as 60.
    const double hundredths = std::round(std::abs(angle) / radiansPerDegree * 3600 * 100);
    // For 50° 26'39.30" hundredths is 18159930: 50 degrees leave 159930, which is 26 minutes and
    // 3930 hundredths. Without floor, 26.655 minutes would be written as 27.
    return quor::String("%0° %1'%2\" %3")
        .arg(std::floor(hundredths / 360'000), 0, 'f', 0)
        .arg(std::floor(std::fmod(hundredths, 360'000) / 6000), 0, 'f', 0)
        .arg(std::fmod(hundredths, 6000) / 100, 5, 'f', 2, '0')
        .arg(hemisphere);
}

} // namespace

quor::String formatLatitude(double latitude) {
    return formatAngle(latitude, latitudeHemisphere(latitude));
}

quor::String formatLongitude(double longitude) {
    return formatAngle(longitude, longitudeHemisphere(longitude));
}
