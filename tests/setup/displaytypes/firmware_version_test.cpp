/*
 * Checks that a firmware version is read as two numbers around one separator, and that versions
 * sort by those numbers while any other text gives an empty optional.
 */
#include "setup/displaytypes/firmware_version.h"

#include <gtest/gtest.h>

TEST(FirmwareVersion, IsReadFromWhatDisplaysReport) {
    const std::optional<FirmwareVersion> version = FirmwareVersion::parse("01V00");
    ASSERT_TRUE(version);
    EXPECT_EQ(version->major, 1);
    EXPECT_EQ(version->separator, 'V');
    EXPECT_EQ(version->minor, 0);
    // A leading V is skipped when the numbers are read but stays in the text.
    EXPECT_EQ(FirmwareVersion::parse("V1.2")->text, "V1.2");
    EXPECT_EQ(FirmwareVersion::parse("V1.2")->major, 1);
    for (const char* const text : {"", "V", "12", "12V", "1.2.3", "1.2b", "1--2", "99999999999.1"})
        EXPECT_FALSE(FirmwareVersion::parse(text)) << text;
}

TEST(FirmwareVersion, OlderOnesComeFirst) {
    const auto read = [](const char* text) { return FirmwareVersion::parse(text); };
    EXPECT_LT(read("01V09"), read("01V10"));
    EXPECT_LT(read("01V99"), read("02V00"));
    // An empty optional is less than any value, so unreadable text sorts before even 00V00.
    EXPECT_LT(read("unknown"), read("00V00"));
    EXPECT_EQ(read("1.2"), read("01V02"));
    EXPECT_LT(read("1.2"), read("1V2"));
}
