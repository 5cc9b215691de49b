/*
 * Converts between pixel positions and the indices of a grid's rows or columns. The base class
 * finds items by position with the `itemStart` and `itemSize` of the derived classes, which differ
 * in what they store: one size for all items, the end of each item in pixels, or a weight that
 * gives each item its share of the full length. Starts must never decrease with the index, as the
 * search relies on it.
 */
#include "widgets/grid/grid_axis.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <ranges>

namespace qwx {

namespace {

/// The user can drag an item's end within this distance.
constexpr int gripReach = 4;

bool flagAt(const std::vector<bool>& flags, int index) {
    return index >= 0 && index < int(flags.size()) && flags[index];
}

void setFlagAt(std::vector<bool>& flags, int index, bool value) {
    if (index >= 0 && index < int(flags.size())) flags[index] = value;
}

// The flags never shrink, so an item that disappears and returns keeps its flag. New flags are
// false.
void growFlags(std::vector<bool>& flags, int count) {
    if (int(flags.size()) < count) flags.resize(count);
}

} // namespace

double GridAxis::itemFraction(int index) const {
    const int length = totalLength();
    return length == 0 ? 0 : itemSize(index) / length;
}

// Finds the first item that ends after the position. With items of 20 pixels, 19 gives item 0 and
// 20 gives item 1. Items without width are skipped, and a position behind the last item gives
// `itemCount`.
int GridAxis::indexAt(int position) const {
    if (position < 0) return -1;
    const auto items = std::views::iota(0, itemCount);
    return *std::ranges::partition_point(items, [&](int item) { return itemStart(item + 1) <= position; });
}

std::optional<int> GridAxis::gripAt(int position) const {
    if (position <= margin + gripReach - 1) return {};
    const int end = itemStart(std::min(indexAt(position) + 1, itemCount));
    if (std::abs(end - position) >= gripReach) return {};
    // With a margin of 0 and sizes of 100, 0 and 100, a grip at 100 gives item 1, so the user can
    // drag a collapsed item open again.
    return indexAt(end + margin) - 1;
}

// Rounds the product and not the size, so that errors don't add up: a size of 33.5 gives the
// starts 0, 33, 67 and 100.
int GridAxisFixed::itemStart(int index) const {
    return int(index * size);
}

double GridAxisFixed::itemSize(int index) const {
    return itemStart(index + 1) - itemStart(index);
}

// All items share one size, so the index doesn't matter.
bool GridAxisFixed::resizeItem(int, double newSize) {
    size = std::max(newSize, minimumItemSize());
    return true;
}

void GridAxisFixed::setItemSizes(std::span<const int> sizes) {
    if (!sizes.empty()) resizeItem(0, sizes.front());
}

void GridAxisFixed::stretchToLength(int length) {
    // A length of 500 with a maximum of 300 gives 4 items 75 pixels each. The minimum must not
    // exceed the maximum.
    if (stretched && itemCount > 0)
        size = double(std::clamp(length, minimumLength, maximumLength)) / itemCount;
}

void GridAxisFixed::setStretched(bool isStretched, int minimum, int maximum) {
    stretched = isStretched;
    minimumLength = minimum;
    maximumLength = maximum;
}

// A smaller count leaves the old ends in place, so items that return later have their former
// sizes.
void GridAxisVariableResize::setCount(int count) {
    itemCount = count;
    appendDefaultSizes(int(ends.size()));
}

void GridAxisVariableResize::appendDefaultSizes(int from) {
    double end = from == 0 ? 0 : ends[from - 1];
    if (int(ends.size()) < itemCount) ends.resize(itemCount);
    for (int item = from; item < itemCount; ++item) {
        end += defaultSize;
        ends[item] = int(end);
    }
}

int GridAxisVariableResize::itemStart(int index) const {
    if (index < 1 || ends.empty()) return 0;
    // An item starts where the previous one ends. An index behind the last end gives that end.
    return ends[std::min<std::size_t>(index, ends.size()) - 1];
}

double GridAxisVariableResize::itemSize(int index) const {
    return index < 0 ? 0 : itemStart(index + 1) - itemStart(index);
}

void GridAxisVariableResize::setUniformItemSize(double size) {
    defaultSize = size;
    ends.clear();
    appendDefaultSizes(0);
}

bool GridAxisVariableResize::resizeItem(int index, double size) {
    if (index < 0 || index >= itemCount) return false;
    // Shifting this end and all later ones keeps the other sizes. If item 1 of the ends 50, 100,
    // 150 gets 70 pixels, the growth is 20, and the ends become 50, 120, 170.
    const int growth = int(itemStart(index) + size) - ends[index];
    std::for_each(ends.begin() + index, ends.end(), [&](int& later) { later += growth; });
    return true;
}

// Replaces the sizes of the first items, and shifts the rest by the growth of the last changed
// end. The sizes 60.5 and 60.5 turn the ends 50, 100, 150 into 60, 121, 171.
void GridAxisVariableResize::setFirstSizes(std::span<const double> sizes) {
    const int changedCount = std::min(int(sizes.size()), itemCount);
    double end = 0;
    int growth = 0;
    for (int item = 0; item < changedCount; ++item) {
        end += sizes[item];
        growth = int(end) - ends[item];
        ends[item] = int(end);
    }
    std::for_each(ends.begin() + changedCount, ends.end(), [&](int& later) { later += growth; });
}

void GridAxisVariableResize::setItemSizes(std::span<const int> sizes) {
    setFirstSizes(std::vector<double>(sizes.begin(), sizes.end()));
}

bool GridAxisVariableResize::setItemFractions(std::span<const double> fractions) {
    std::vector<double> sizes(fractions.begin(), fractions.end());
    for (double& size : sizes) size *= fullLength;
    setFirstSizes(sizes);
    return true;
}

void GridAxisVariable::setCount(int count) {
    growFlags(resizable, count);
    GridAxisVariableResize::setCount(count);
}

bool GridAxisVariable::isItemResizable(int index) const {
    return flagAt(resizable, index);
}

void GridAxisVariable::setItemResizable(int index, bool isResizable) {
    setFlagAt(resizable, index, isResizable);
}

void GridAxisAutoVariable::setCount(int count) {
    itemCount = count;
    growFlags(resizable, count);
    if (int(weights.size()) < count) weights.resize(count, 1);
    updateSums();
}

// Must run after each change of the weights or the count. `sums[i]` is the weight of the items
// before `i`, so there is one more sum than items.
void GridAxisAutoVariable::updateSums() {
    sums.assign(itemCount + 1, 0);
    std::partial_sum(weights.begin(), weights.begin() + itemCount, sums.begin() + 1);
}

int GridAxisAutoVariable::itemStart(int index) const {
    if (weightSum() == 0) return index < itemCount ? 0 : int(fullLength);
    // With a length of 400, the weights 1, 1, 2 give the starts 0, 100, 200 and the end 400.
    return int(fullLength * sums[std::clamp(index, 0, itemCount)] / weightSum());
}

double GridAxisAutoVariable::itemSize(int index) const {
    if (index < 0 || index >= itemCount || weightSum() == 0) return 0;
    return fullLength * weights[index] / weightSum();
}

// Takes the room from the next item, so that the total stays the same. The last item has no such
// neighbour and can't be resized.
bool GridAxisAutoVariable::resizeItem(int index, double size) {
    if (index < 0 || index + 1 >= itemCount || fullLength == 0) return false;
    const double weightOfPixel = weightSum() / fullLength;
    const double spare = std::max(0.0, weights[index + 1] - minimumItemSize() * weightOfPixel);
    // With a length of 400, the weights 1, 1, 2 and a minimum of 20, item 0 can gain at most 0.8,
    // which makes it 180 pixels wide.
    const double growth = std::min(spare, size * weightOfPixel - weights[index]);
    weights[index] += growth;
    weights[index + 1] -= growth;
    updateSums();
    return true;
}

void GridAxisAutoVariable::setItemSizes(std::span<const int> sizes) {
    const auto changed = sizes.first(std::min<std::size_t>(sizes.size(), itemCount));
    // Pixels can serve as weights, since just their ratio counts: 100 and 300 fill a length of 800
    // with 200 and 600.
    std::ranges::copy(changed, weights.begin());
    updateSums();
}

bool GridAxisAutoVariable::setItemFractions(std::span<const double> fractions) {
    const auto changed = fractions.first(std::min<std::size_t>(fractions.size(), itemCount));
    std::ranges::copy(changed, weights.begin());
    updateSums();
    return true;
}

bool GridAxisAutoVariable::isItemResizable(int index) const {
    // There may be more flags than items after the count has shrunk.
    return index < itemCount && flagAt(resizable, index);
}

void GridAxisAutoVariable::setItemResizable(int index, bool isResizable) {
    setFlagAt(resizable, index, isResizable);
}

} // namespace qwx
