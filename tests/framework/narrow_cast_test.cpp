/*
 * Checks a cast that throws when the converted value differs from the original.
 */
#include "framework/base/narrow_cast.h"

#include <cstdint>

#include <gtest/gtest.h>

using quor::narrow_cast;
using quor::narrow_cast_error;

TEST(NarrowCast, ThrowsWhatDoesNotComeBack) {
    EXPECT_EQ(narrow_cast<int>(uint64_t{2147483647}), 2147483647);
    EXPECT_THROW(narrow_cast<int>(uint64_t{2147483648}), narrow_cast_error);
    EXPECT_THROW(narrow_cast<uint16_t>(65536), narrow_cast_error);
    // This is -256, whose low byte is 0, so it would silently become 0.
    EXPECT_THROW(narrow_cast<uint8_t>(-1 - 255), narrow_cast_error);
    EXPECT_EQ(narrow_cast<double>(int64_t{1} << 60), 0x1p60);
    EXPECT_EQ(narrow_cast<double>(INT64_MIN), -0x1p63);
    // 2^63 - 1 rounds to 2^63 as a double, while 2^60 and -2^63 above are exact.
    EXPECT_THROW(narrow_cast<double>(INT64_MAX), narrow_cast_error);
    EXPECT_THROW(narrow_cast<double>(UINT64_MAX), narrow_cast_error);
    // A float has 24 bits of precision, so 2^24 + 1 would become 2^24.
    EXPECT_THROW(narrow_cast<float>((1 << 24) + 1), narrow_cast_error);
}

TEST(NarrowCast, NamesTheCast) {
    try {
        narrow_cast<short>(70000);
        FAIL();
    } catch (const narrow_cast_error& error) {
        const std::string text = error.what();
        EXPECT_NE(text.find("narrow_cast"), text.npos) << text;
        // The message includes the target type, so that a failure can be traced to its cast.
        EXPECT_NE(text.find("short"), text.npos) << text;
        EXPECT_TRUE(text.ends_with(" failed")) << text;
    }
}
