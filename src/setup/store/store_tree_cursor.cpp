#include "setup/store/store_tree_cursor.h"

namespace Velmora5 {

namespace {

/// Returns the first item of this group or of a later one. Files may have empty groups.
ItemHandle firstFromGroup(ItemHandle parent, uint32_t groupIndex) {
    for (; groupIndex < VM5_getTypeList(parent, nullptr, 0); ++groupIndex) {
        const uint16_t tid = VM5_getTypeListItem(parent, groupIndex);
        if (VM5_getItemCount(parent, tid) > 0) return VM5_getItem(parent, tid, 0);
    }
    return nullptr;
}

/// Returns the next child of the item's parent, in the same group or in a later one.
ItemHandle nextSibling(ItemHandle item) {
    int32_t index = 0;
    const uint16_t tid = VM5_getTid(item, &index);
    const ItemHandle parent = VM5_getParent(item);
    const auto next = static_cast<uint32_t>(index + 1);
    if (next < VM5_getItemCount(parent, tid)) return VM5_getItem(parent, tid, next);
    return firstFromGroup(parent, static_cast<uint32_t>(VM5_groupIndex(VM5_itemParentGroup(item)) + 1));
}

} // namespace

bool StoreTreeCursor::next() {
    if (!current) return false;
    ItemHandle found = firstFromGroup(current, 0);
    while (!found && current != top) {
        found = nextSibling(current);
        current = VM5_getParent(current);
    }
    current = found;
    return current != nullptr;
}

} // namespace Velmora5
