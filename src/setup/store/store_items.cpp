/*
 * Reads and changes the children of store items, with null treated as an item without children.
 * Lists of IDs take two calls, one for the number and one for the content. ItemIterator works with
 * an index and the count from its construction, so children appended during a loop lie past its
 * end.
 */
#include "setup/store/store_items.h"

#include <algorithm>
#include <limits>

namespace Velmora5 {

std::vector<uint16_t> getValueList(ItemHandle item) {
    std::vector<uint16_t> vids(item ? VM5_getValueList(item, nullptr, 0) : 0);
    if (!vids.empty()) VM5_getValueList(item, vids.data(), static_cast<uint32_t>(vids.size()));
    return vids;
}

std::vector<uint16_t> getTypeList(ItemHandle item) {
    std::vector<uint16_t> tids(item ? VM5_getTypeList(item, nullptr, 0) : 0);
    if (!tids.empty()) VM5_getTypeList(item, tids.data(), static_cast<uint32_t>(tids.size()));
    return tids;
}

ItemHandle appendItem(ItemHandle item, uint16_t tid) {
    return item && VM5_appendItems(item, tid, 1) == VM5_ERROR_NONE ? lastItem(item, tid) : nullptr;
}

ItemHandle getItemAt(ItemHandle item, uint16_t tid, uint32_t index) {
    // The largest index stands for the last child in the store, as `lastItem` uses it, so an index
    // past the end must be stopped here.
    return item && index < VM5_getItemCount(item, tid) ? VM5_getItem(item, tid, index) : nullptr;
}

ItemHandle lastItem(ItemHandle item, uint16_t tid) {
    return item ? VM5_getItem(item, tid, std::numeric_limits<uint32_t>::max()) : nullptr;
}

ItemHandle firstOrAppend(ItemHandle item, uint16_t tid) {
    const ItemHandle first = getItemAt(item, tid, 0);
    return first ? first : appendItem(item, tid);
}

bool areSubtreesEqual(ItemHandle item, ItemHandle other) {
    const std::vector<uint16_t> tids = getTypeList(item);
    const auto haveSameCount = [&](uint16_t tid) {
        return VM5_getItemCount(item, tid) == VM5_getItemCount(other, tid);
    };
    if (!std::ranges::all_of(tids, haveSameCount)) return false;
    // Finds TIDs that `item` lacks: 0 children against 1 in `other` would pass the first check.
    if (!std::ranges::all_of(getTypeList(other), haveSameCount)) return false;
    for (const uint16_t tid : tids) {
        const uint16_t count = VM5_getItemCount(item, tid);
        for (uint32_t index = 0; index < count; ++index) {
            const ItemHandle child = VM5_getItem(item, tid, index), match = VM5_getItem(other, tid, index);
            if (!VM5_areValuesEqual(child, match) || !areSubtreesEqual(child, match)) return false;
        }
    }
    return true;
}

ItemIterator::ItemIterator(ItemHandle parent, uint16_t tid)
    : parent(parent), tid(tid), count(parent ? VM5_getItemCount(parent, tid) : 0) {}

ItemHandle ItemIterator::next() {
    current = nextIndex < count ? VM5_getItem(parent, tid, nextIndex) : nullptr;
    // A detached child ends the iteration, and `nextIndex` stays where it is.
    if (current && VM5_isItemDetached(current)) current = nullptr;
    if (current) ++nextIndex;
    return current;
}

void ItemIterator::eraseCurrent() {
    if (!current) return;
    VM5_deleteItem(current);
    current = nullptr;
    // The later children move down by one. After the first of 3 is erased, index 1 and count 3
    // become 0 and 2, so `next` returns the former second child.
    --nextIndex;
    --count;
}

ItemIterator ItemIterator::begin() const {
    ItemIterator first = *this;
    first.nextIndex = 0;
    first.next();
    return first;
}

} // namespace Velmora5
