/*
 * Checks the least number of insertions, deletions and replacements between two texts, with case
 * counting: kitten becomes sitting by two replacements and an added g, so 3.
 */
#include "framework/base/edit_distance.h"

#include <gtest/gtest.h>

TEST(EditDistances, CountTheChangedCharacters) {
    const struct {
        const wchar_t* from;
        const wchar_t* to;
        int distance;
    } cases[] = {
        {L"", L"", 0},
        {L"", L"gear", 4},
        {L"gear", L"", 4},
        {L"gear", L"gears", 1},
        {L"kitten", L"sitting", 3},
        {L"flaw", L"lawn", 2},
        {L"Gear", L"gear", 1},
        {L"intention", L"execution", 5},
    };
    for (const auto& [from, to, distance] : cases) EXPECT_EQ(quor::editDistance(from, to), distance) << from;
}
