/*
 * Checks an order of names in which digits count as numbers and case doesn't matter, by sorting a
 * reversed list back into place.
 */
#include "framework/base/name_order.h"

#include <algorithm>

#include <gmock/gmock.h>

using quor::String;

TEST(NameOrder, FollowsNumbersAndOverlooksCase) {
    const std::vector<String> ordered{"7",        "Screen",    "Screen 2", "Screen 2a1", "Screen 2b",
                                      "screen 9", "Screen 10", "Öl",       "öl 1"};
    std::vector<String> names(ordered.rbegin(), ordered.rend());
    std::ranges::sort(
        names, [](const String& left, const String& right) { return quor::compareNames(left, right) < 0; });
    EXPECT_EQ(names, ordered);
    EXPECT_EQ(quor::compareNames("LAP 07", "lap 7"), 0);
    // Both numbers exceed 64 bits, so they can't be compared by way of an integer type.
    EXPECT_LT(quor::compareNames("99999999999999999999", "100000000000000000000"), 0);
}
