/*
 * Checks number parsing, tokenizing, trimming and making text printable, on both narrow and wide
 * ranges where a test uses both.
 */
#include "framework/base/text_range.h"

#include <gtest/gtest.h>

using namespace std::string_view_literals;

TEST(TextRange, ReadsNumbers) {
    EXPECT_EQ(quor::toInt64("0x1F"), 31);
    // A leading zero doesn't mean octal, which would give 15.
    EXPECT_EQ(quor::toInt64("017"), 17);
    EXPECT_EQ(quor::toInt64("-5;"), -5);
    EXPECT_FALSE(quor::toInt64(";"));
    EXPECT_EQ(quor::toUInt64("0x10"), 16u);
    EXPECT_EQ(quor::toUInt64("10", 16), 16u);
    EXPECT_EQ(quor::toDouble("2.5 kPa"), 2.5);
    // Only the first 63 characters count, so a longer number silently loses its magnitude.
    EXPECT_EQ(quor::toDouble(std::string(100, '1')), quor::toDouble(std::string(63, '1')));
}

TEST(TextRange, TakesTokensInTurn) {
    std::string_view rest = "a,,b";
    // Each call shortens rest; once it is used up, the token is empty, just like the one between
    // the two commas.
    for (const char* expected : {"a", "", "b", ""}) EXPECT_EQ(quor::nextToken(rest, ','), expected);
    EXPECT_TRUE(rest.empty());
    std::wstring_view wide = L"a b";
    EXPECT_EQ(quor::nextToken(wide, L' '), L"a");
    EXPECT_EQ(wide, L"b");
}

TEST(TextRange, TrimsWholeCharacters) {
    // The text ends at the embedded zero, before it is trimmed.
    EXPECT_EQ(quor::trimmed("  x y \0 z"sv), "x y");
    EXPECT_EQ(quor::trimmed(L"  x y \0 z"sv), L"x y");
    // By itself, the last byte of "à" would be a no-break space.
    EXPECT_EQ(quor::trimmed("\u00A0 à \u200B"), "à");
    EXPECT_EQ(quor::trimmed(" \u3000 "), "");
}

TEST(TextRange, ShowsWhatCanBePrinted) {
    EXPECT_EQ(quor::toPrintable("a\tb\xFFé\0"sv), "a?b?é?");
}
