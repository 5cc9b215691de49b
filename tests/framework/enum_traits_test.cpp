/*
 * Looks up enum values by name and names by value in a table that holds repeated values, an empty
 * name and names differing only in case.
 */
#include "framework/base/enum_traits.h"

#include <gtest/gtest.h>

namespace {
enum class Answer : short { No, Yes, Unset, Late = -1 };
}

// This specialisation has to be declared before the first use of instance() for Answer. The first
// constructor argument is what fromString returns for an unknown name.
template <>
const quor::EnumTraits<Answer>& quor::EnumTraits<Answer>::instance() {
    static const EnumTraits traits(Answer::Unset, {{Answer::Unset, "Default"},
                                                   {Answer::Yes, "Yes"},
                                                   {Answer::No, "No"},
                                                   {Answer::Late, ""},
                                                   {Answer::Yes, "Aye"},
                                                   {Answer::No, "aye"}});
    return traits;
}

TEST(EnumTraits, FindsValuesAndNames) {
    const auto& traits = quor::EnumTraits<Answer>::instance();
    EXPECT_EQ(traits.fromString("yES"), Answer::Yes);
    // The empty text is a name in the table, so it finds Late and not the fallback.
    EXPECT_EQ(traits.fromString(""), Answer::Late);
    EXPECT_EQ(traits.fromString("maybe"), Answer::Unset);
    EXPECT_FALSE(traits.find("maybe"));

    EXPECT_EQ(traits.fromString("Aye"), Answer::Yes) << "the first value of a name counts";
    EXPECT_EQ(traits.toString(Answer::No), "aye") << "the last name of a value counts";
    EXPECT_EQ(traits.toString(Answer(16)), "");
}

TEST(EnumTraits, ListsNamesInTheirOrder) {
    std::vector<std::string> names;
    for (const auto& entry : quor::EnumTraits<Answer>::instance().table().sortedByName())
        names.push_back(entry.name.toUtf8());
    // Six entries give five names, because "aye" differs from "Aye" only in case and the earlier
    // one stays.
    EXPECT_EQ(names, (std::vector<std::string>{"", "Aye", "Default", "No", "Yes"}));
}
