/*
 * Checks the texts that number formats produce and which formats count as valid. Both tests run
 * through tables of format strings, and a failure names the format concerned.
 */
#include "ecu/model/value_formatter.h"

#include <cmath>

#include <gtest/gtest.h>

using quorcom::ValueFormatter;

TEST(ValueFormatters, WriteNumbersAsTheFormatAsks) {
    // A 5 or 0 in the last place sets the step: `##0` rounds 1235 to 1240, and `5#` counts in
    // fifties, so 124 becomes 100. Halves round away from zero. A 9 pads with zeros from its place
    // on, and a format of zeros alone asks for plain digits. UINT64_MAX shows that integers don't
    // pass through a double.
    const struct {
        const char* format;
        quor::TaggedNumber value;
        const char* text;
    } cases[] = {
        {"#.##", 12.345, "12.35"},
        {"#.##", -0.004, "-0.00"},
        {"#.##", 0.999, "1.00"},
        {"#.##", -7, "-7.00"},
        {"##0", 1234, "1230"},
        {"##0", 1235, "1240"},
        {"##0", -1235.0, "-1240"},
        {"#5", 13, "15"},
        {"5#", 124.0, "100"},
        {"#.5", 3.7, "3.5"},
        {"#.5", 3.8, "4.0"},
        {"#.5#", 3.7, "3.5"},
        {"#.#5", 3.27, "3.25"},
        {"9##", 7, "007"},
        {"#9#.#", 7.25f, "07.3"},
        {"-#", 5, "+5"},
        {"-#", -5, "-5"},
        {"#.", 2.6, "3.0"},
        {"#5.#", 13, "15.0"},
        {"# rpm", 2.5, "3"},
        {"0.0", 12.34, "12.3"},
        {"0.##", 12.34, "12.34"},
        {"000.00", 1.5, "001.50"},
        {"#.######", 0.999999, "0.999999"},
        {"#", UINT64_MAX, "18446744073709551615"},
        {"#.#", INT64_MIN, "-9223372036854775808.0"},
        {"#.#", 1e20, "100000000000000000000.0"},
        {"X", uint16_t(255), "0x00FF"},
        {"b", uint8_t(5), "0b00000101"},
        {"00000000", 1, "+inf"},
        {"#.#", -double(INFINITY), "-inf"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(ValueFormatter(each.format).format(each.value).toUtf8(), each.text) << each.format;
    // Places after a 5 don't count.
    EXPECT_EQ(ValueFormatter("#.#5#").decimals(), 2U);
}

TEST(ValueFormatters, KnowWhereAFormatStopsMakingSense) {
    for (const char* format : {"", "X", "-9#.#5", "#50.", "0.00"})
        EXPECT_TRUE(ValueFormatter::isValidFormat(format)) << format;
    // Formatting is more tolerant than this check: `#.5#` is refused here but still writes 3.7 as
    // 3.5 above.
    for (const char* format : {"X4", "#B", "#-", "#.#.", "#.5#", "55", "50"})
        EXPECT_FALSE(ValueFormatter::isValidFormat(format)) << format;
}
