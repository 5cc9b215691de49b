/*
 * Pins the character classes to fixed answers for chosen code points, so that a run under another
 * locale has to give the same results. Each table row holds a code point and its five expected
 * answers.
 */
#include "framework/base/characters.h"

#include <gtest/gtest.h>

TEST(Characters, FollowUnicodeInEveryLocale) {
    // A space need not be printable: U+00A0 is both, U+200B and the tab are only spaces. U+0667,
    // an Arabic seven, is printable but no digit.
    const struct {
        char32_t character;
        bool space, digit, alpha, punct, print;
    } cases[] = {
        {U' ', true, false, false, false, true},        {U'\t', true, false, false, false, false},
        {U'\u00A0', true, false, false, false, true},   {U'\u200B', true, false, false, false, false},
        {U'7', false, true, false, false, true},        {U'\u0667', false, false, false, false, true},
        {U'é', false, false, true, false, true},        {U'Ж', false, false, true, false, true},
        {U'§', false, false, false, true, true},        {U'\U00010020', false, false, true, false, true},
        {U'\u0007', false, false, false, false, false},
    };
    for (const auto& each : cases) {
        // The comparisons show only true or false, so the trace adds the code point.
        SCOPED_TRACE(static_cast<unsigned>(each.character));
        EXPECT_EQ(quor::isSpace(each.character), each.space);
        EXPECT_EQ(quor::isDigit(each.character), each.digit);
        EXPECT_EQ(quor::isAlpha(each.character), each.alpha);
        EXPECT_EQ(quor::isPunct(each.character), each.punct);
        EXPECT_EQ(quor::isPrint(each.character), each.print);
    }
}
