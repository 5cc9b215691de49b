/*
 * Checks the arithmetic that places rows and columns along one direction: where items start, which
 * item is at a pixel, and how sizes change. One kind of axis gives all items the same size, one
 * keeps a size for each, and one shares a given length among them. The tests compare whole lists
 * of start positions, so a wrong size also shows in the items after it.
 */
#include "widgets/grid/grid_axis.h"

#include <array>

#include <gtest/gtest.h>

using namespace qwx;

namespace {

// Returns one entry more than there are items: the last is the end of the last item, which is the
// total length.
std::vector<int> starts(const GridAxis& axis) {
    std::vector<int> result;
    for (int item = 0; item <= axis.count(); ++item) result.push_back(axis.itemStart(item));
    return result;
}

} // namespace

TEST(GridAxis, HasOneSizeForAllItems) {
    GridAxisFixed axis;
    axis.setCount(3);
    EXPECT_EQ(starts(axis), (std::vector{0, 16, 32, 48}));
    // Positions outside give -1 before the first item and the count, here 3, from the end on.
    EXPECT_EQ(axis.indexAt(-1), -1);
    EXPECT_EQ(axis.indexAt(47), 2);
    EXPECT_EQ(axis.indexAt(48), 3);

    axis.resizeItem(1, 4);
    EXPECT_EQ(axis.itemSize(2), 10) << "The least size holds for all items";
    // Has no effect until stretching is switched on below. After that the length is held to 100
    // although 500 is asked for.
    axis.stretchToLength(100);
    EXPECT_EQ(axis.totalLength(), 30);
    axis.setStretched(true, 0, 100);
    axis.stretchToLength(500);
    EXPECT_EQ(starts(axis), (std::vector{0, 33, 66, 100}));
    // Each item is 33.3 pixels wide. Dividing 33 by that gives 0.99 and thus item 0, but item 1 is
    // drawn from pixel 33 on.
    EXPECT_EQ(axis.indexAt(33), 1) << "A pixel belongs to the item that is drawn there";
}

TEST(GridAxis, FindsRowsFarDown) {
    GridAxisFixed axis;
    axis.setDefaultItemSize(21);
    // The last rows start near pixel 42 million. Beyond 2^24, about 16.8 million, a float can't
    // hold every whole number, so positions computed with one would be off.
    axis.setCount(2'000'000);
    for (const int row : {1'999'997, 1'999'998, 1'999'999}) {
        EXPECT_EQ(axis.itemStart(row), row * 21);
        EXPECT_EQ(axis.indexAt(row * 21 + 20), row);
    }
}

TEST(GridAxis, KeepsSizesOfItemsThatComeBack) {
    GridAxisVariable axis;
    axis.setCount(2);
    EXPECT_TRUE(axis.resizeItem(0, 50));
    EXPECT_FALSE(axis.resizeItem(2, 50));
    EXPECT_EQ(starts(axis), (std::vector{0, 50, 170}));
    axis.setCount(1);
    EXPECT_EQ(axis.totalLength(), 50);
    axis.setCount(3);
    EXPECT_EQ(starts(axis), (std::vector{0, 50, 170, 290}));

    // Two sizes for three items: the third keeps 120 and now ends at 50 + 120 = 170.
    axis.setItemSizes(std::array{20, 30});
    EXPECT_EQ(starts(axis), (std::vector{0, 20, 50, 170})) << "The last item keeps its size";
    axis.stretchToLength(400);
    // Shares of the 400 pixels set just before, so the length has to be known first.
    axis.setItemFractions(std::array{0.25, 0.25, 0.5});
    EXPECT_EQ(starts(axis), (std::vector{0, 100, 200, 400}));
    axis.setUniformItemSize(10);
    EXPECT_EQ(starts(axis), (std::vector{0, 10, 20, 30}));

    EXPECT_FALSE(axis.isItemResizable(1));
    axis.setItemResizable(1, true);
    EXPECT_TRUE(axis.isItemResizable(1));
}

TEST(GridAxis, SharesTheRoomByWeights) {
    GridAxisAutoVariable axis;
    EXPECT_EQ(axis.indexAt(0), 0) << "Nothing is there";
    axis.setCount(4);
    axis.stretchToLength(400);
    EXPECT_EQ(starts(axis), (std::vector{0, 100, 200, 300, 400}));
    // The 50 pixels come from the next item, so the total stays 400.
    EXPECT_TRUE(axis.resizeItem(1, 150));
    EXPECT_EQ(starts(axis), (std::vector{0, 100, 250, 300, 400}));
    // Items 1 and 2 have 200 pixels between them. The next one keeps 10, so item 1 gets 190
    // instead of 300.
    EXPECT_TRUE(axis.resizeItem(1, 300));
    EXPECT_EQ(starts(axis), (std::vector{0, 100, 290, 300, 400})) << "The next one keeps the least size";
    // The last item has no next one to take pixels from.
    EXPECT_FALSE(axis.resizeItem(3, 50));
    axis.stretchToLength(0);
    EXPECT_FALSE(axis.resizeItem(0, 50));
}

TEST(GridAxis, IsGrippedNearTheEndsOfItems) {
    GridAxisVariable axis;
    axis.setCount(2);
    axis.setResizeMargin(1);
    // Item 0 ends at 120, and its grip is the three pixels before that. After the last item, which
    // ends at 240, the grip goes on to 243.
    const std::pair<int, std::optional<int>> cases[]{{116, {}}, {117, 0}, {119, 0}, {120, {}},
                                                     {239, 1},  {243, 1}, {244, {}}};
    for (const auto& [position, item] : cases) EXPECT_EQ(axis.gripAt(position), item) << position;

    axis.setItemSizes(std::array{6, 100});
    EXPECT_EQ(axis.gripAt(4), std::nullopt) << "The first pixels are no grip";
    EXPECT_EQ(axis.gripAt(5), 0);
    // Both items end at 100. The grip goes to the empty one, as it has no pixels of its own to be
    // gripped by.
    axis.setItemSizes(std::array{100, 0});
    EXPECT_EQ(axis.gripAt(99), 1) << "A column without width can be opened again";
}
