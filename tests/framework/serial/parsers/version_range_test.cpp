/*
 * These tests parse version expressions and match version texts against them. Comparisons,
 * wildcards, groups and quoted texts each get one version that must match and one that must not.
 * Texts that cannot be parsed give an invalid expression that matches nothing, and an optional
 * reporter then receives a single message.
 */
#include "framework/serial/parsers/version_range.h"

#include <gtest/gtest.h>

#include "framework/serial/parsers/reporter.h"

using quor::VersionRangeExpr;

TEST(VersionRange, MatchesTheVersionsThatItNames) {
    // Parts compare as numbers, so "01.2" equals "1.2" and 0x10 equals 16, but the number of parts
    // counts too: "1.2.0" is not "1.2", and "1.2.1" is greater. A question mark can stand for more
    // than one character, as in "1.77.5". Two comparisons side by side must both hold, and quotes
    // turn operators into plain text.
    const struct {
        const char* expression;
        const char* matching;
        const char* other;
    } cases[] = {
        {"1.2", " 1.2 ", "1.20"},
        {"1.2", "01.2", "1.2.0"},
        {"<=1.2", "1.1.9", "1.2.1"},
        {"<1.2", "1.1", "1.2"},
        {">=01?33", "01V33", "01V32"},
        {">= 01?23", "02.00", "01.22"},
        {">=1.2 <2", "1.9", "2"},
        {">=1.2", "1.2.1", "1.1.9"},
        {">1.2", "1.2.1", "1.2"},
        {"1.*", "1.anything", "2.0"},
        {"<1.*", "0.9", "1.0"},
        {"1.?.5", "1.77.5", "1.77.6"},
        {">=1.2 & <=1.4 | 2.0", "1.3", "1.5"},
        {"1.1 | 1.2 & >1.0", "1.2", "1.3"},
        {"!(1.3)", "1.4", "1.3"},
        {"16", "0x10", "0x11"},
        {"'>=1'", ">=1", "1"},
        {"'say \\\"hi\\\"'", "say \"hi\"", "say"},
    };
    for (const auto& each : cases) {
        const VersionRangeExpr expression(each.expression);
        EXPECT_TRUE(expression.matches(each.matching)) << each.expression << " of " << each.matching;
        EXPECT_FALSE(expression.matches(each.other)) << each.expression << " of " << each.other;
    }
}

TEST(VersionRange, TextsThatAreNoExpressionMatchNothing) {
    for (const char* text : {"", "!", ">=", "1.2 &", "(1.2", "1.2)", "* 1"}) {
        EXPECT_FALSE(VersionRangeExpr(text).isValid()) << text;
        EXPECT_FALSE(VersionRangeExpr(text).matches("1.2")) << text;
    }
    // Input nested a million levels deep has to come back as invalid instead of exhausting the
    // call stack.
    EXPECT_FALSE(VersionRangeExpr(std::string(1'000'000, '!') + "1").isValid());
    EXPECT_FALSE(VersionRangeExpr(std::string(1'000'000, '(') + "1").isValid());
}

TEST(VersionRange, CombinationsKeepTheirGroups) {
    const auto both = VersionRangeExpr::combine(VersionRangeExpr("1.2 | 3"), VersionRangeExpr(">=2"));
    // 1.2 fits the first expression but not ">=2". Joining the bare texts could let it through by
    // tying ">=2" to the 3 alone.
    EXPECT_FALSE(both.matches("1.2"));
    EXPECT_TRUE(both.matches("3"));
    // An empty expression adds no condition, so the other text stays as it is.
    EXPECT_EQ(VersionRangeExpr::combine(VersionRangeExpr(), VersionRangeExpr("1")).text(), "1");
}

TEST(VersionRange, TellsWhatIsMissing) {
    for (const auto& [text, missing] :
         {std::pair("!", "Expected Expression"), std::pair(">=", "Expected VersionMatcher"),
          std::pair("(1", "Expected RightParen")}) {
        quor::parsers::ListReporter reporter;
        VersionRangeExpr(text, &reporter);
        // Exactly one message is expected, so the first error must not cause others.
        ASSERT_EQ(reporter.messages().size(), 1U) << text;
        EXPECT_EQ(reporter.messages()[0].text, missing);
    }
}

TEST(VersionRange, TellsWhereItIsWrong) {
    quor::parsers::ListReporter reporter;
    EXPECT_FALSE(VersionRangeExpr("1.2 | >= & 3", &reporter).isValid());
    ASSERT_EQ(reporter.messages().size(), 1U);
    EXPECT_EQ(reporter.messages()[0].text, "Unexpected symbol: And \"&\". Expected VersionMatcher");
    // Columns count from 1: the "&" is the tenth character.
    EXPECT_EQ(reporter.messages()[0].location.column, 10);
}
