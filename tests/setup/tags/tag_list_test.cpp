/*
 * Checks the text form of a tag list, in which semicolons separate the names: removing a name, the
 * rules for a valid name, and the summary for readers.
 */
#include "setup/tags/tag_list.h"

#include <gtest/gtest.h>

using quor::String;

TEST(TagList, RemovesWholeNamesAndTheirSeparators) {
    // A name is removed wherever it occurs, but only as a whole and in the same case. Empty parts
    // vanish along with it, so ";a;;b;" without b is "a".
    const struct {
        const char* text;
        const char* removed;
        const char* rest;
    } cases[] = {
        {"a;b;c", "a", "b;c"}, {"a;b;c", "c", "a;b"},
        {"a", "a", ""},        {"oil temp;oil", "oil", "oil temp"},
        {"a;bb", "b", "a;bb"}, {"Rain;rain", "rain", "Rain"},
        {";a;;b;", "b", "a"},  {"a;b;a", "a", "b"},
    };
    for (const auto& [text, removed, rest] : cases) {
        TagList tags{String(text)};
        const bool isThere = tags.contains(removed);
        EXPECT_EQ(tags.remove(removed), isThere);
        EXPECT_EQ(tags.text().toUtf8(), rest) << text << " without " << removed;
    }
}

TEST(TagList, ANameHasLettersOfAnyScriptAndFewSigns) {
    // The longest name has 32 characters; 33 are refused below.
    for (const char* name :
         {"Race Car", "V8+", "a.b_c-d", "Été", "雨", "Дождь", "a", "12345678901234567890123456789012"})
        EXPECT_TRUE(isValidTagName(name)) << name;
    for (const char* name : {"", "   ", "a;b", "a,b", "x/y", "a\tb", "123456789012345678901234567890123"})
        EXPECT_FALSE(isValidTagName(name)) << name;
}

TEST(TagList, IsSummedUpForReaders) {
    EXPECT_EQ(tagsSummaryText("").toUtf8(), "Tags: none");
    EXPECT_EQ(tagsSummaryText("a;Driver 2;").toUtf8(), "Tags: a, Driver 2");
    // Names that look like placeholders must come out unchanged.
    EXPECT_EQ(tagsSummaryText("%0;%1").toUtf8(), "Tags: %0, %1");
}
