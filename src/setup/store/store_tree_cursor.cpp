#include "setup/store/store_tree_cursor.h"

namespace Velmora5 {

namespace {

ItemHandle firstInGroup(ItemHandle parent, uint32_t groupIndex) {
    if (groupIndex >= VM5_getTypeList(parent, nullptr, 0)) return nullptr;
    return VM5_getItem(parent, VM5_getTypeListItem(parent, groupIndex), 0);
}

/// The next child of the item's parent, in the same group or the one behind it.
ItemHandle nextSibling(ItemHandle item) {
    int32_t index = 0;
    const uint16_t tid = VM5_getTid(item, &index);
    const ItemHandle parent = VM5_getParent(item);
    const auto next = static_cast<uint32_t>(index + 1);
    if (next < VM5_getItemCount(parent, tid)) return VM5_getItem(parent, tid, next);
    return firstInGroup(parent, static_cast<uint32_t>(VM5_groupIndex(VM5_itemParentGroup(item)) + 1));
}

} // namespace

bool StoreTreeCursor::next() {
    if (!current) return false;
    ItemHandle found = firstInGroup(current, 0);
    while (!found && current != top) {
        found = nextSibling(current);
        current = VM5_getParent(current);
    }
    current = found;
    return current != nullptr;
}

} // namespace Velmora5
