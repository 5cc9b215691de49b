/*
 * Checks how text is turned into a DBC identifier, and how a set of used names keeps further
 * identifiers apart.
 */
#include "can/layout/dbc_identifier.h"

#include <gtest/gtest.h>

TEST(DbcIdentifiers, AreMadeOfAnyTextAndKeptApart) {
    const std::pair<const char*, const char*> cases[] = {
        {"", ""}, {"Oil Temp", "Oil_Temp"}, {"2nd", "_2nd"}, {"_9z", "_9z"}, {"Öl°", "_l_"}, {"a🏁", "a__"}};
    for (const auto& [text, identifier] : cases) {
        EXPECT_EQ(toDbcIdentifier(text), identifier);
        EXPECT_EQ(isDbcIdentifier(text), std::string(text) == "_9z") << text;
    }
    // Each call adds its result to the set, so the second empty text gets a number.
    std::set<std::string> used = {"Speed", "Speed_2"};
    EXPECT_EQ(uniqueDbcIdentifier("Speed", used), "Speed_3");
    EXPECT_EQ(uniqueDbcIdentifier("", used), "Signal");
    EXPECT_EQ(uniqueDbcIdentifier("", used), "Signal_2");
}
