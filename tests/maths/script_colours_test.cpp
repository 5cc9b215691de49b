/*
 * Compares the style of each byte of a script with a picture that has one character per byte, so °
 * takes two marks. The words known as functions and constants are fixed.
 */
#include "maths/script_colours.h"

#include <gtest/gtest.h>

using namespace qtr;

namespace {

const ScriptWords words = {{"abs", "sqrt"}, {"PI"}};

/// Returns one character for the style of each byte.
std::string stylesOf(const char* script, ScriptStyle before = ScriptStyle::Other) {
    std::string styles = scriptStyles(script, before, words);
    // The style is the index into this string, so its characters have to keep the order of
    // ScriptStyle.
    for (char& style : styles) style = " 'un?o#fc$vi"[int(style)];
    return styles;
}

} // namespace

TEST(ScriptColours, TellWhatEachCharacterIs) {
    const std::pair<const char*, const char*> cases[] = {
        {"speed=[Air Flow]*2 # 'x'", "?????ouuuuuuuuuuon #####"},
        {"# it's\nabs('a b')", "###### fff ''''' "},
        {"'Driver\\'s load' + PI", "'''''''''''''''' o cc"},
        {"0xFFu 12i .5 .a 3.6", "nnnnn nnn nn  ? nnn"},
        {"$12 + $gear + $ x", "$ii o $vvvv o $ v"},
        {"a<=b&&Z != abs_", "?oo?oov  o ????"},
        {"'open\n[m", "''''''''"},
        {"temp°", "??????"},
        {"\\'", " '"},
    };
    for (const auto& [script, styles] : cases) EXPECT_EQ(stylesOf(script), styles) << script;
}

// Names and units stay open across a line break, but a comment ends with its line, so the 1 is a
// number again.
TEST(ScriptColours, GoOnFromTheLineBefore) {
    EXPECT_EQ(stylesOf("on' + 1", ScriptStyle::ChannelName), "''' o n");
    EXPECT_EQ(stylesOf("s/s] + 1", ScriptStyle::Units), "uuuu o n");
    EXPECT_EQ(stylesOf("1", ScriptStyle::Comment), "n");
    EXPECT_EQ(stylesOf("", ScriptStyle::ChannelName), "");
}
