#include "framework/base/string.h"

#include <unordered_map>

#include <gtest/gtest.h>

#include "framework/base/string_list.h"

using quor::String;
using quor::StringList;

TEST(String, FillsPlaceholdersByRank) {
    const struct {
        String message;
        const char* expected;
    } cases[] = {
        {String("Value %0 of %1").arg(5).arg(10), "Value 5 of 10"},
        {String("%1 %0").arg("a").arg("b"), "b a"},
        {String("%1 %3").arg("a").arg("b"), "a b"},
        {String("%0 %0").arg("x"), "x x"},
        {String("%0 %1").arg("x"), "x 1"},
        {String("%0 %{12}").arg("x"), "x {12}"},
        {String("100%% done %0").arg(3), "100% done 3"},
        {String("50%x %0").arg(3), "50x 0"},
        {String("%{10}").arg("only"), "only"},
        {String("%10").arg("x"), "x0"},
        {String("%0 %{1").arg("a").arg("b"), "a b"},
        {String("ends in %").arg(1), "ends in "},
        {String("%0").arg("100 %0 °C"), "100 %0 °C"},
        {String("%0%1%2%3%4%5%6%7%8%9%{10}")
             .arg(0)
             .arg(1)
             .arg(2)
             .arg(3)
             .arg(4)
             .arg(5)
             .arg(6)
             .arg(7)
             .arg(8)
             .arg(9)
             .arg("ten"),
         "0123456789ten"},
    };
    for (const auto& each : cases) EXPECT_EQ(each.message.toUtf8(), each.expected);
}

TEST(String, TakesEveryKindOfValue) {
    const wxString toolkitText = L"é";
    const struct {
        String message;
        const char* expected;
    } cases[] = {
        {String("%0").arg(toolkitText), "é"},
        {String("%0").arg(std::string("ü")), "ü"},
        {String("%0").arg(L"ab", 4, '.'), "..ab"},
        {String("%0").arg(true), "true"},
        {String("%0").arg(false, -6, '_'), "false_"},
        {String("%0").arg('x'), "x"},
        {String("%0").arg(U'\U0001F600'), "\U0001F600"},
        {String("%0").arg(uint8_t{65}), "65"},
        {String("%0").arg(short{-7}), "-7"},
        {String("%0").arg(uint64_t{18446744073709551615u}), "18446744073709551615"},
        {String("%0").arg(int64_t{-1}, 0, 16), "FFFFFFFFFFFFFFFF"},
        {String("%0").arg(0.5f), "0.5"},
        {String("%0").arg(2.0, 6, 'f', 2, '0'), "002.00"},
        {String("%0").arg(1234.5678, 0, 'e'), "1.2345678e+03"},
    };
    for (const auto& each : cases) EXPECT_EQ(each.message.toUtf8(), each.expected);
}

TEST(String, FitsNumbersToTheirField) {
    EXPECT_EQ(quor::formatInteger(255, 0, 16), "FF");
    EXPECT_EQ(quor::formatInteger(-1, 0, 16), "FFFFFFFF");
    EXPECT_EQ(quor::formatInteger(-1, 0, 2), std::string(32, '1').c_str());
    EXPECT_EQ(quor::formatInteger(std::numeric_limits<int>::min()), "-2147483648");
    EXPECT_EQ(quor::formatInteger(8, 0, 8), "10");
    EXPECT_EQ(quor::formatInteger(5, 3, 10, '0'), "005");
    EXPECT_EQ(quor::formatInteger(5, -3, 10, '.'), "5..");
    EXPECT_EQ(quor::formatInteger(12345, 3), "123");
    EXPECT_EQ(quor::formatInteger(5, 0, 7), "???5");
}

TEST(String, ReadsNarrowTextAsUtf8WhateverTheLocale) {
    EXPECT_EQ(String("°C").length(), 2u);
    EXPECT_EQ(String("a\xFFz"), String(L"a\uFFFDz"));
    EXPECT_EQ(String(static_cast<const char*>(nullptr)), "");
    EXPECT_EQ(String(static_cast<const wchar_t*>(nullptr)), "");
    const std::string longText(1000, 'x');
    EXPECT_EQ(String(longText + "é").toUtf8(), longText + "é");
}

TEST(String, JoinsTextsOfEveryKind) {
    const wxString toolkitText = L"é";
    String text = String("°") + toolkitText + "a" + toolkitText + L"ü" + std::string("ß");
    text += toolkitText;
    text += 'x';
    EXPECT_EQ(text, std::string("°éaéüßéx"));
}

TEST(String, MovesLeaveNothingBehind) {
    String source("a text too long to be stored in place");
    const wchar_t* characters = source.wx_str();
    String target("old");
    target = std::move(source);
    EXPECT_EQ(target.wx_str(), characters);
    EXPECT_TRUE(source.isEmpty());
    String& same = target;
    target = std::move(same);
    EXPECT_EQ(target.wx_str(), characters);
}

TEST(String, TrimsAllWhiteSpace) {
    String text(std::wstring_view(L"abc \t\u200B\u00A0\0\0", 9));
    text.trimRight();
    EXPECT_EQ(text, "abc");
    String zeroFirst(std::wstring_view(L"\0 a", 3));
    zeroFirst.trimLeft();
    EXPECT_EQ(zeroFirst.length(), 3u);
    EXPECT_EQ(String::fromTrimmed(L" \u200B "), "");
    EXPECT_EQ(String::fromTrimmed(L"\u3000 a b \n"), "a b");
}

TEST(String, ChangesOnlyWhatItSays) {
    EXPECT_EQ(String("ÄB").lower(), "Äb");
    EXPECT_EQ(String("äb").upper(), "äB");
    String spaces("a  b   c\t\td ");
    spaces.collapseSpaces();
    EXPECT_EQ(spaces, "a b c\t\td ");
    String channels("Can1 CAN2 cancan x");
    channels.eraseAllNoCase("can");
    EXPECT_EQ(channels, "1 2  x");
    channels.eraseAllNoCase("");
    EXPECT_EQ(channels, "1 2  x");
    EXPECT_EQ(String("abc").padded(-5, '.'), "abc..");
}

TEST(String, IsAKey) {
    std::unordered_map<String, int> numbers{{"rpm", 1}, {"RPM", 2}, {"", 3}};
    EXPECT_EQ(numbers.at("rpm"), 1);
    EXPECT_EQ(numbers.at(""), 3);
    EXPECT_EQ(quor::hashString(L""), 0xEF46DB3751D8E999u);
}

TEST(String, IsOrderedInsideOtherValuesToo) {
    using Key = std::pair<int, String>;
    EXPECT_FALSE(Key(1, "same") < Key(1, "same"));
    EXPECT_LT(Key(1, "a"), Key(1, "b"));
    EXPECT_LT(StringList({"a", "b"}), StringList({"a", "c"}));
}

TEST(StringList, SplitsAndJoins) {
    using quor::EmptyParts;
    const struct {
        const char* text;
        const char* separators;
        EmptyParts emptyParts;
        StringList parts;
    } cases[] = {
        {";a;;b;", ";", EmptyParts::Skip, {"a", "b"}},
        {";a;;b;", ";", EmptyParts::Keep, {"", "a", "", "b", ""}},
        {"a b,c", ", ", EmptyParts::Skip, {"a", "b", "c"}},
        {"", ";", EmptyParts::Skip, {}},
        {"", ";", EmptyParts::Keep, {""}},
    };
    for (const auto& each : cases)
        EXPECT_EQ(quor::split(each.text, each.separators, each.emptyParts), each.parts) << each.text;
    EXPECT_EQ(quor::join({"a", "", "b"}, ";"), "a;;b");
    EXPECT_EQ(quor::join({}, ";"), "");
}
