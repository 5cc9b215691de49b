/*
 * Checks how angles in radians become texts of degrees, minutes and seconds with a hemisphere.
 */
#include "features/tracks/coordinate_text.h"

#include <cmath>

#include <gtest/gtest.h>

#include "features/tracks/geo_point.h"

TEST(CoordinateTexts, CarryWhatIsRounded) {
    // 10.999999° is 10° 59'59.9964", whose seconds round to 60.00 and must carry through the
    // minutes to 11°.
    const std::tuple<double, const char*, const char*> angles[] = {
        {0, "0° 0'00.00\" N", "0° 0'00.00\" E"},
        {51.5, "51° 30'00.00\" N", "51° 30'00.00\" E"},
        {-4.007, "4° 0'25.20\" S", "4° 0'25.20\" W"},
        {10.999999, "11° 0'00.00\" N", "11° 0'00.00\" E"},
        {29.0 + 59.0 / 60, "29° 59'00.00\" N", "29° 59'00.00\" E"}};
    for (const auto& [degrees, latitude, longitude] : angles) {
        EXPECT_EQ(formatLatitude(degrees * radiansPerDegree), latitude);
        EXPECT_EQ(formatLongitude(degrees * radiansPerDegree), longitude);
    }
    EXPECT_EQ(latitudeHemisphere(NAN), 'S');
}
