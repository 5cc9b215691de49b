/*
 * Joins fields with tabs and checks that a tab, quote or line break calls for quotes, while commas
 * and empty fields stay bare.
 */
#include "framework/base/delimited_text.h"

#include <gtest/gtest.h>

TEST(DelimitedText, KeepsEveryFieldInItsColumn) {
    const std::pair<quor::StringList, const char*> cases[] = {
        {{}, ""},
        {{"", "", "a,b", ""}, "\t\ta,b\t"},
        {{"a\tb", "5\" rim"}, "\"a\tb\"\t\"5\"\" rim\""},
        {{"two\nlines", "old\rline"}, "\"two\nlines\"\t\"old\rline\""},
    };
    for (const auto& [fields, line] : cases) EXPECT_EQ(quor::joinDelimitedFields(fields, '\t'), line);
}
