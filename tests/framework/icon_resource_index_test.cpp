/*
 * Checks the choice among icon sizes, first on a small index filled by hand and then on the
 * application's own resources. A lookup needs the exact type and name, while the percentage may be
 * met by a neighbour.
 */
#include "framework/base/icon_resource_index.h"

#include <gtest/gtest.h>

TEST(IconResourceIndex, FindsTheSmallestThatIsLargeEnough) {
    quor::IconResourceIndex index;
    // The sizes are added out of order, so the lookup can't lean on the order of adding. Adding
    // 200 again replaces the entry, which keeps the count at three.
    for (const int percent : {300, 100, 200}) index.add("png", "open.png", {percent, "old"});
    index.add("png", "open.png", {200, "new"});
    EXPECT_EQ(index.entries("png", "open.png").size(), 3u);

    const struct {
        int wanted;
        // A wish for 101 goes up to 200, as enlarging a smaller icon would blur it. Beyond the
        // largest, 400 settles for 300.
        int found;
    } cases[] = {{0, 100}, {100, 100}, {101, 200}, {200, 200}, {250, 300}, {400, 300}};
    for (const auto& each : cases) {
        const auto* entry = index.find("png", "open.png", each.wanted);
        ASSERT_TRUE(entry) << each.wanted;
        EXPECT_EQ(entry->percent, each.found) << each.wanted;
        EXPECT_EQ(entry->bytes, each.found == 200 ? "new" : "old");
    }
    EXPECT_FALSE(index.find("svg", "open.png", 100));
    EXPECT_FALSE(index.find("png", "open", 100));
}

TEST(IconResourceIndex, HasEveryIconInItsSizes) {
    const auto& resources = quor::appResources();
    const struct {
        const char* name;
        int percent;
        int width;
    } cases[] = {
        {"IDI_MAIN.png", 100, 16},       {"IDI_MAIN.png", 200, 32},       {"IDI_MAIN.16x16.png", 300, 48},
        {"IDI_MAIN.48x48.png", 100, 48}, {"IDI_MAIN.48x48.png", 200, 96},
    };
    for (const auto& each : cases) {
        const auto* entry = resources.find("png", each.name, each.percent);
        ASSERT_TRUE(entry) << each.name;
        EXPECT_EQ(entry->percent, each.percent);
        EXPECT_EQ(entry->bytes.substr(1, 3), "PNG");
        // A PNG stores its width big-endian in bytes 16 to 19, so the last byte is enough for
        // widths below 256. The cast keeps a signed char from turning negative.
        EXPECT_EQ(static_cast<unsigned char>(entry->bytes[19]), each.width) << each.name;
    }
    EXPECT_TRUE(resources.find("svg", "IDI_MAIN.svg", 0));
}
