/*
 * Splits texts at their colons into prefix, name and suffix, and joins the parts back into the
 * same text.
 */
#include "framework/base/qualified_name.h"

#include <gtest/gtest.h>

using quor::QualifiedName;

TEST(QualifiedName, SplitsAndJoins) {
    // At most two colons divide: "a:b:c:d" leaves "c:d" whole as the suffix. Without a colon the
    // text is the name, not the prefix.
    const struct {
        const char* text;
        const char* prefix;
        const char* name;
        const char* suffix;
    } cases[] = {
        {"a", "", "a", ""},     {"a:b", "a", "b", ""}, {"a:b:c:d", "a", "b", "c:d"},
        {":b:c", "", "b", "c"}, {"", "", "", ""},
    };
    for (const auto& each : cases) {
        const QualifiedName split = QualifiedName::split(each.text);
        EXPECT_EQ(split.prefix, each.prefix) << each.text;
        EXPECT_EQ(split.name, each.name) << each.text;
        EXPECT_EQ(split.suffix, each.suffix) << each.text;
        EXPECT_EQ(split.join(), each.text);
    }
}
