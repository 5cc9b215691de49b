/*
 * Covers reading numbers from text and writing them back. The stringTo functions return nothing
 * for a text they can't read, while requireNumber() throws with a message that names the text and
 * the type. Tables list the texts with their results, including the limits of the types and the
 * less obvious rules for bases, signs and spaces.
 */
#include "framework/base/numbers.h"

#include <cmath>
#include <limits>

#include <gtest/gtest.h>

using quor::detectedBase;
using quor::String;

namespace {

constexpr std::optional<int> none;

// Returns the message for a text that is no number.
template <typename Number>
std::string refusal(const char* text, int base = 10) {
    try {
        quor::requireNumber<Number>(text, base);
    } catch (const quor::BadStringConversion& error) {
        return error.message().toUtf8();
    }
    // Returned if nothing was thrown. It differs from the expected messages, so a text read by
    // mistake fails the comparison.
    return "read";
}

} // namespace

TEST(Numbers, ReadsWholeNumbersInEveryBase) {
    const struct {
        const char* text;
        // With detectedBase a prefix or the suffix h has to show the base, a plus sign is refused,
        // and "0b102" fails as a whole. With base 10 leading spaces and a plus sign are allowed,
        // and reading stops at the first character that is no digit, so "12abc" gives 12.
        int base;
        // Too large a number gives none in base 10 or 16, but in base 2 it stops at the limit:
        // forty ones become 0x7FFFFFFF. Base 7 is not supported and gives none.
        std::optional<int> expected;
    } cases[] = {
        {"0x1F", detectedBase, 31},
        {"$1F", detectedBase, 31},
        {"1Fh", detectedBase, 31},
        {"b101", detectedBase, 5},
        {"0b101", detectedBase, 5},
        {"-12", detectedBase, -12},
        {"+5", detectedBase, none},
        {"abc", detectedBase, none},
        {"h", detectedBase, none},
        {"0b102", detectedBase, none},
        {"  12abc", 10, 12},
        {"\u00A012", 10, 12},
        {"+5", 10, 5},
        {"- 5", 10, none},
        {"", 10, none},
        {"x1", 10, none},
        {"2147483647", 10, 2147483647},
        {"2147483648", 10, none},
        {"-2147483648", 10, std::numeric_limits<int>::min()},
        {"-2147483649", 10, none},
        {"99999999999999999999", 10, none},
        {"FFFFFFFF", 16, none},
        {"0xff", 16, 255},
        {"17", 8, 15},
        {"101  ", 2, 5},
        {"  ", 2, none},
        {"-1", 2, none},
        {"1111111111111111111111111111111111111111", 2, 0x7FFFFFFF},
        {"12", 7, none},
    };
    for (const auto& each : cases)
        EXPECT_EQ(quor::stringToInt(each.text, each.base), each.expected) << each.text << ' ' << each.base;
}

TEST(Numbers, KnowsTheRangeOfEachType) {
    EXPECT_FALSE(quor::stringToUInt("4294967296"));
    // A negative text is refused for an unsigned type, not wrapped around.
    EXPECT_FALSE(quor::stringToUInt("-1"));
    EXPECT_EQ(quor::stringToUInt64("4294967296"), 4294967296u);
    EXPECT_EQ(quor::stringToUInt64("18446744073709551615"), UINT64_MAX);
    EXPECT_EQ(quor::stringToInt64("-9223372036854775808"), INT64_MIN);
    EXPECT_FALSE(quor::stringToInt64("9223372036854775808"));
    // Seventy binary digits don't fit into 64 bits, and the result stops at the largest value.
    EXPECT_EQ(quor::stringToUInt64(std::string(70, '1'), 2), UINT64_MAX);
}

TEST(Numbers, AnEmptyTextIsTheCallersChoice) {
    EXPECT_FALSE(quor::stringToInt(""));
    // The third argument is the result for an empty text. Without it, an empty text counts as
    // unreadable.
    EXPECT_EQ(quor::stringToInt("", 10, 7), 7);
    // requireNumber() takes an empty text as 0 for a double but throws for a bool.
    EXPECT_EQ(quor::requireNumber<double>(""), 0);
    EXPECT_EQ(refusal<bool>(""), "Converting: \"\" to type: bool");
}

TEST(Numbers, ReadsRealNumbers) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    const struct {
        const char* text;
        // Too large a number gives none, but one too small to represent becomes 0. 5e-324 is the
        // smallest positive double and is kept. The comma is no decimal sign, so "1,5" ends after
        // the 1.
        std::optional<double> expected;
    } cases[] = {
        {" 2.5x", 2.5},     {"+.5e1", 5},     {"-1e-3", -0.001}, {"1,5", 1},        {"x2.5", {}},
        {"", {}},           {"-", {}},        {"0.1", 0.1},      {"INF", infinity}, {"-inf", -infinity},
        {"+inf", infinity}, {"infinity", {}}, {"+nan", {}},      {"1e400", {}},     {"1e-400", 0},
        {"5e-324", 5e-324}, {"1e-99999", 0},  {"1e99999", {}},
    };
    for (const auto& each : cases) EXPECT_EQ(quor::stringToDouble(each.text), each.expected) << each.text;

    // NaN equals nothing, itself included, so it can't be in the table and is checked by its kind
    // and sign.
    const double negativeNan = quor::stringToDouble("-NAN(IND)").value();
    EXPECT_TRUE(std::isnan(negativeNan) && std::signbit(negativeNan));
    const float nan = quor::stringToFloat("NaN").value();
    EXPECT_TRUE(std::isnan(nan) && !std::signbit(nan));
    // A double could hold 1e39, but the largest float is about 3.4e38.
    EXPECT_FALSE(quor::stringToFloat("1e39"));
}

TEST(Numbers, ReadsTruthValues) {
    // Case and outer spaces don't matter. A text that isn't one of the words is read as a number,
    // and all but 0 is true, so "1abc" counts as 1.
    for (const char* text : {" Yes ", "T", "true", "y", "2", "-1", "1abc"})
        EXPECT_EQ(quor::stringToBool(text), true) << text;
    for (const char* text : {"N", "No", "FALSE", "f", "0"})
        EXPECT_EQ(quor::stringToBool(text), false) << text;
    for (const char* text : {"maybe", "", " "}) EXPECT_FALSE(quor::stringToBool(text)) << text;
}

TEST(Numbers, SaysWhatItCannotRead) {
    EXPECT_EQ(refusal<int>("0b102", detectedBase), "Converting: \"0b102\" to type: int");
    EXPECT_EQ(refusal<unsigned>("x"), "Converting: \"x\" to type: unsigned int");
    EXPECT_EQ(refusal<int64_t>("x"), "Converting: \"x\" to type: __int64");
    EXPECT_EQ(refusal<uint64_t>("x"), "Converting: \"x\" to type: unsigned __int64");
    EXPECT_EQ(refusal<float>("x"), "Converting: \"x\" to type: float");
    EXPECT_EQ(refusal<double>("%0"), "Converting: \"%0\" to type: double");
    EXPECT_EQ(refusal<int>("12", 7), "Unknown base (7) for conversion of \"12\"");
    // No base was recognised in "+5", so the message is about the base. In "0b102" above the base
    // was clear and the digits were wrong, which gives the other message.
    EXPECT_EQ(refusal<int>("+5", detectedBase), "Unknown base (0) for conversion of \"+5\"");
}

TEST(Numbers, WritesRealNumbers) {
    const struct {
        double value;
        char format;
        // With -1 as many digits are written as the value needs, up to ten: a third becomes
        // 0.3333333333. A given precision keeps its zeros, as in 1.50E+10.
        int precision;
        const char* expected;
    } cases[] = {
        {2.5, 'f', -1, "2.5"},
        {3, 'f', -1, "3"},
        {200, 'f', -1, "200"},
        {0.1, 'g', -1, "0.1"},
        {1e20, 'g', -1, "1e+20"},
        {1.5e10, 'e', -1, "1.5e+10"},
        {1.5e10, 'E', 2, "1.50E+10"},
        {1e20, 'G', -1, "1E+20"},
        {1.0 / 3, 'g', -1, "0.3333333333"},
        {2.345, 'f', 2, "2.35"},
        {1234567, 'g', 6, "1.23457e+06"},
        {std::numeric_limits<double>::quiet_NaN(), 'g', -1, "nan"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(quor::formatDouble(each.value, each.format, each.precision), each.expected);
    // The sign, 309 digits before the point, the point itself and 128 decimals: a precision of
    // 1000 is cut to 128.
    EXPECT_EQ(quor::formatDouble(-std::numeric_limits<double>::max(), 'f', 1000).length(),
              1 + 309 + 1 + 128u);
    // toString() keeps six significant digits, which hides the rounding error of 0.1 + 0.2.
    EXPECT_EQ(quor::toString(0.1 + 0.2), "0.3");
    EXPECT_EQ(quor::toString(12345.678), "12345.7");
}

TEST(Numbers, DropsTheZerosOfAFraction) {
    // Zeros go only if they follow a decimal point, so 200 stays. The point goes too if nothing is
    // left behind it, and an exponent is kept.
    const char* const cases[][2] = {
        {"2.500", "2.5"}, {"2.000", "2"}, {"200", "200"}, {"1.50e+10", "1.5e+10"}};
    for (const auto& [text, expected] : cases) EXPECT_EQ(quor::trimTrailingZeros(text), expected);
}

TEST(Numbers, RoundsHalvesAwayFromZero) {
    EXPECT_EQ(quor::roundToDecimals(-2.5, 0), -3);
    EXPECT_EQ(quor::roundToDecimals(2.5, 0), 3);
    EXPECT_EQ(quor::roundToDecimals(1.236, 2), 1.24);
    // Multiplying by 10^5 would overflow to infinity, so a number this large has to come back
    // unchanged.
    EXPECT_EQ(quor::roundToDecimals(1e308, 5), 1e308);
}
