/*
 * Looks up embedded resources by exact name and lists them by the beginning of their names.
 */
#include "framework/base/resources.h"

#include <algorithm>

#include <gtest/gtest.h>

TEST(Resources, AreFoundByTheirNamesAlone) {
    const auto icon = quor::loadResource("icons/IDI_MAIN.svg");
    ASSERT_TRUE(icon);
    EXPECT_TRUE(icon->starts_with("<svg"));
    EXPECT_TRUE(icon->ends_with("</svg>\n"));
    // Near misses count as absent: a bare folder, a name without its extension, and one with a
    // character too many.
    for (const char* name : {"", "icons", "icons/", "icons/IDI_MAIN", "icons/IDI_MAIN.svg2", "zzz"}) {
        EXPECT_FALSE(quor::loadResource(name)) << name;
    }
}

TEST(Resources, AreListedByFolder) {
    const auto icons = quor::resourceNames("icons/");
    // The binary search below relies on this order.
    EXPECT_TRUE(std::ranges::is_sorted(icons));
    EXPECT_TRUE(std::ranges::binary_search(icons, "icons/IDI_MAIN.svg"));
    for (const auto name : quor::resourceNames("")) EXPECT_TRUE(quor::loadResource(name)) << name;
    EXPECT_TRUE(quor::resourceNames("no such folder/").empty());
}
