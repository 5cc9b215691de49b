/*
 * Checks the texts that formatters make from channel values, largely with tables of format, value
 * and expected text. V1Formatter follows pictures made of digits and letters, and reports the
 * column of a mistake. V2Formatter follows directives that begin with a percent sign, and writes
 * "ERR" for one it does not know. The last test covers laps and durations.
 */
#include "logdata/channels/formatter.h"

#include <cmath>

#include <gtest/gtest.h>

#include "framework/base/narrow_cast.h"
#include "logdata/channels/time_span.h"
#include "logdata/channels/v1_formatter.h"
#include "logdata/channels/v2_formatter.h"

using namespace qtr;
using quor::TaggedNumber;

namespace {

// Packs a time and date into eight bytes in memory order. The bytes 47 and 6 make the fraction:
// with 9 seconds they show as 9.476 under "FFFS". The others are day 3, the month and year 24.
uint64_t clockValue(uint8_t hours, uint8_t minutes, uint8_t month = 3) {
    return std::bit_cast<uint64_t>(std::array<uint8_t, 8>{minutes, hours, 47, 9, 3, month, 24, 6});
}

} // namespace

TEST(LogFormatters, FollowPictures) {
    // A 0 or 5 in a picture sets a rounding step: "##0" takes 1235 to 1240, and "#5#" takes 1274
    // to 1250, the nearest multiple of 50. The type of the number matters too: with "#.##" the
    // integer 7 stays "7", whereas the double 12.3 gets ".0" even from "##".
    const std::tuple<const char*, TaggedNumber, const char*> cases[] = {
        {"-##9.99", 3.14159, "+3.14"},
        {"-##9.99", -2.5, "-2.50"},
        {"#.##", -0.25, "-0.25"},
        {"#.#", 0.25, "0.3"},
        {"#.##", 2.996, "3.00"},
        {"##", 12.3, "12.0"},
        {"#.###", 3e6, "3000000.000"},
        {"9##", 7, "007"},
        {"##0", 1234, "1230"},
        {"##0", 1235, "1240"},
        {"##0", -1235.9, "-1240"},
        {"#5", 13, "15"},
        {"#5#", 1274, "1250"},
        {"#.5", 2.3, "2.5"},
        {"#.#5", 2.33, "2.35"},
        {"#.##", 7, "7"},
        {"#", ~uint64_t(0), "18446744073709551615"},
        {"#.##", 1e18, "1000000000000000000.00"},
        {"#.##", std::nan(""), "nan"},
        {"V", 5, "5"},
        {"", 5, "5"},
        {"x", int64_t(-1), "0xffffffffffffffff"},
        {"xyz", 255.9, "0xff"},
        {"B", uint16_t(5), "0000000000000101"},
        {"HS", clockValue(7, 5), " 7: 5: 9"},
        {"hM", clockValue(0, 0), "12: 0"},
        {"h", clockValue(13, 0), " 1: 0"},
        {"h", clockValue(12, 30), "12:30"},
        {"FFFS", clockValue(0, 0), " 9.476"},
        {"Z", clockValue(0, 0, 13), "03 ??? 24"},
        {"zm", clockValue(0, 15), "15 03 Mar 24"},
        {"HY", clockValue(17, 15), "17:15 03-03-24"},
        {"?", 0.1, "0.1"},
        {"?", 1234567.8, "1234568"},
        {"VV", 0, "Version x.xx"},
        {"VS", 0, "Serial number 25xxx"},
        {"vl", 0, "Logging status"},
        {"VD", 0, "CANDrv x.xx"},
        {"VN", 0, "Network 255.255.255.255"},
        {"VF?", 0, "FRAM OK"},
        {"VU", 0, "Used: 0 Hrs"},
        {"VR", 0, "Reset Count: XXXXXX"},
        {"VC", 0, "Current File Name"},
        {"VA", 0, "fps:20"},
        {"VP", 0, "CPU: 132, BUS: 396 MHz"}};
    for (const auto& [picture, value, text] : cases)
        EXPECT_EQ(V1Formatter(picture).format(value), text) << picture;
}

TEST(LogFormatters, TellWhereAPictureIsWrong) {
    // Columns count from 1. A 0 or 5 fixes the rounding, so a 5, a 9 or a point after it is an
    // error, as in "#05".
    const std::pair<const char*, const char*> cases[] = {
        {"#x", "Error at column 2: 'x' may only be placed at the start of the format text."},
        {"#-", "Error at column 2: '-' may only be placed at the start of the format text."},
        {"#.#.#", "Error at column 4: '.': floating point already specified earlier in the format text."},
        {"#.0", "Error at column 3: '0': floating point already specified earlier in the format text."},
        {"#05", "Error at column 3: Rounding mode already specified before '5'."},
        {"0.", "Error at column 2: Rounding mode already specified before '.'."},
        {".59", "Error at column 3: Rounding mode already specified before '9'."},
        {"VQ", "Error at column 2: Unexpected character 'Q'."},
        {"#VL", "Error at column 3: Unexpected character 'L'."}};
    for (const auto& [picture, message] : cases) EXPECT_EQ(V1Formatter(picture).error(), message);
}

TEST(LogFormatters, FollowDirectives) {
    // Halves round away from zero, and a result of zero has no minus sign. Times are milliseconds:
    // 45296000 is 12 h, 34 min and 56 s. Dates hold the day in the low five bits, the month in the
    // next four and the year above. A number's text ends after 32 characters, which cuts the 37
    // digits of 2 to the power of 120.
    const std::tuple<const char*, double, const char*> cases[] = {
        {"%v", 1499.5, "1500"},
        {"%v", -2.5, "-3"},
        {"%v", -0.25, "0"},
        {"%.2v", 2.996, "3.00"},
        {"%.2v", -0.25, "-0.25"},
        {"%05.1v", 3.14159, "00003.1"},
        {"%3.1v", 3.14159, "  3.1"},
        {"%:8v", 42, "      42"},
        {"%<:6v|", 7, "7     |"},
        {"%+v {bar}", 7, "+7 bar"},
        {"%H:%M:%S", 45296000, "12:34:56"},
        {"%h %1M %.1S", 46865500, "01 1 05.5"},
        {"%d/%m/%Y %y", 2024 * 512 + 3 * 32 + 15, "15/03/2024 24"},
        {"%q%%%{%}", 0, "ERR%{}"},
        {"a%", 0, "a"},
        {"a% vb", 0, "a"},
        {"%.20v", 0.5, "0.50000000000000000000"},
        {"%v", 0x1p120, "13292279957849158729038070602803"},
        {"%.2v", INFINITY, "inf"}};
    for (const auto& [format, value, text] : cases)
        EXPECT_EQ(V2Formatter(format).format(value), text) << format;
    // The text ends at 256 characters: 254 spaces and "1" fill 255, which leaves room for just the
    // "E" of "ERR".
    EXPECT_EQ(formatV2("%:255v%q", 1), std::string(254, ' ') + "1E");
}

TEST(LogFormatters, ShowLapsAndTimes) {
    EXPECT_EQ(LapFormatter().format(-1), "Lap ?");
    EXPECT_EQ(LapFormatter().format(0.9), "Out Lap");
    EXPECT_EQ(LapFormatter().format(3), "Lap 3");
    EXPECT_EQ(TimeFormatter().format(3725.5), "1:02:05.500");
    EXPECT_EQ(TimeFormatter().format(90061.25), "1d1:01:01.250");
    EXPECT_EQ(TimeFormatter().format(1.001), "00:01.001");
    EXPECT_EQ(formatDuration(-61 * nanosecondsPerSecond, 0), "-01:01");
    EXPECT_EQ(formatDuration(nanosecondsPerSecond), "00:01.000");
    EXPECT_EQ(formatDuration(1'000'010'000), "00:01.00001");
    // The digits below a microsecond are cut, not rounded, or this would show two seconds.
    EXPECT_EQ(formatDuration(1'999'999'999, 8), "00:01.999999");
    EXPECT_EQ(TimeSpanParts::fromNanoseconds(5).toText(11), "00:00.00000000500");
    // 256 does not fit into a byte, and must throw instead of wrapping to 0 digits.
    EXPECT_THROW(TimeSpanParts().toText(256), quor::narrow_cast_error);
}
