/*
 * Works out new page numbers without touching a setup. The old numbers are put into the wanted
 * order, and the same ascending numbers are then dealt out by place, so gaps between them stay
 * where they are.
 */
#include "screens/page_order.h"

#include <algorithm>
#include <vector>

namespace {

PageRenumbering handOut(std::span<const uint16_t> numbers, const std::vector<uint16_t>& arrangement) {
    PageRenumbering renumbering;
    for (size_t place = 0; place < numbers.size(); ++place) renumbering[arrangement[place]] = numbers[place];
    return renumbering;
}

} // namespace

PageRenumbering renumberForMove(std::span<const uint16_t> numbers, uint16_t from, uint16_t to) {
    std::vector<uint16_t> arrangement(numbers.begin(), numbers.end());
    std::erase(arrangement, from);
    // The place is looked up in the full list, not the shortened one. Moving 1 to 3 among 1, 2, 3,
    // 4 arranges 2, 3, 1, 4, so 1 becomes 3, 2 becomes 1 and 3 becomes 2.
    arrangement.insert(arrangement.begin() + (std::ranges::find(numbers, to) - numbers.begin()), from);
    return handOut(numbers, arrangement);
}

PageRenumbering renumberForInsertion(std::span<const uint16_t> numbers, uint16_t target,
                                     std::span<const uint16_t> moved) {
    std::vector<uint16_t> arrangement(numbers.begin(), numbers.end());
    const auto isMoved = [&](uint16_t number) { return std::ranges::count(moved, number) > 0; };
    const auto place = std::ranges::find(arrangement, target);
    // Gathers the moved pages on both sides of the target. With 1 to 5, target 3 and moved pages 1
    // and 5, the halves become 2, 1 and 5, 3, 4.
    std::stable_partition(arrangement.begin(), place, [&](uint16_t number) { return !isMoved(number); });
    std::stable_partition(place, arrangement.end(), isMoved);
    return handOut(numbers, arrangement);
}
