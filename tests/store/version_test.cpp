#include <gtest/gtest.h>

#include "store/velmora5.h"

TEST(Version, IsTheProjects) {
    EXPECT_STREQ(VM5_version(), "0.1.0");
}
