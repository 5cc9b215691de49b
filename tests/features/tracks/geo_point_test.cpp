/*
 * Converts places between geodetic and earth-centred coordinates in both directions and compares
 * them with independently calculated values.
 */
#include "features/tracks/geo_point.h"

#include <gtest/gtest.h>

/// The expected places were calculated by PROJ 9.1: `cct -d 6 +proj=cart +ellps=WGS84`
TEST(GeoPoints, AreWhereOtherProgramsFindThem) {
    const std::pair<GeoPoint, EarthCentredPoint> places[] = {
        {{0, 0, 0}, {6378137, 0, 0}},
        {{5.9714, 50.4372, 400}, {4048658.226617, 423487.963498, 4894214.495102}},
        {{-122.4, -37.7, 12}, {-2707463.342046, -4266279.567173, -3879158.502675}},
        {{179.99, 89.5, 0}, {-55846.265769, 9.747012, 6356508.637423}},
        {{-90, -89, 8000}, {0, -111827.813607, -6363776.408201}},
        {{30, 0, -50}, {5523585.369547, 3189043.5, 0}}};
    // The angle is in radians, so 1e-9 is about 6 mm on the ground.
    constexpr double millimetre = 0.001, sameAngle = 1e-9;
    for (const auto& [inDegrees, expected] : places) {
        SCOPED_TRACE(inDegrees.latitude);
        const GeoPoint place{inDegrees.longitude * radiansPerDegree, inDegrees.latitude * radiansPerDegree,
                             inDegrees.altitude};
        const EarthCentredPoint there = wgs84.toCartesian(place);
        EXPECT_NEAR(there.x, expected.x, millimetre);
        EXPECT_NEAR(there.y, expected.y, millimetre);
        EXPECT_NEAR(there.z, expected.z, millimetre);
        // Starts from the expected point, not from the one just calculated, so that errors of the
        // two directions cannot cancel out.
        const GeoPoint back = wgs84.toGeodetic(expected);
        EXPECT_NEAR(back.longitude, place.longitude, sameAngle);
        EXPECT_NEAR(back.latitude, place.latitude, sameAngle);
        EXPECT_NEAR(back.altitude, place.altitude, millimetre);
    }
    // The centre of the earth has no direction. It must still give a finite altitude, the negative
    // equatorial radius.
    EXPECT_EQ(wgs84.toGeodetic({}).altitude, -6378137);
}
