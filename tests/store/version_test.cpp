/*
 * Pins the version text, which has to change with each release.
 */
#include <gtest/gtest.h>

#include "store/velmora5.h"

TEST(Version, IsTheProjects) {
    EXPECT_STREQ(VM5_version(), "2.4.14");
}
