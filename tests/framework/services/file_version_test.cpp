/*
 * Checks that versions are read up to the first unsuitable character and written with at least
 * three parts.
 */
#include "framework/services/file_version.h"

#include <gtest/gtest.h>

using namespace quor;

TEST(FileVersion, IsReadAsFarAsItGoes) {
    const struct {
        const char* text;
        const char* version;
    } cases[] = {{"1.2.3.7", "1.2.3.7"},      {"1.2.3.0", "1.2.3"}, {" 65535.2", "65535.2.0"},
                 {"2.4.13-beta.5", "2.4.13"}, {"", "0.0.0"},        {"new", "0.0.0"}};
    for (const auto& expected : cases) EXPECT_EQ(parseVersion(expected.text).toString(), expected.version);
    // Parts compare as numbers, 9 before 10; as text, "2.10" would come first.
    EXPECT_LT(parseVersion("2.9"), parseVersion("2.10"));
}
