/*
 * Compares an item of a library with one of a setup in depth, and stops at the first difference.
 * The lists of value and type IDs are compared before the contents, so that one list can then
 * serve for both items. isChildSame and areChildrenSame call each other down the tree. Identifiers
 * and notes are left out only for the two top items; below them they count.
 */
#include "setup/store/library_item.h"

#include <algorithm>
#include <vector>

#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

using namespace Velmora5;

namespace {

using Numbers = std::vector<uint16_t>;

Numbers without(uint16_t number, Numbers numbers) {
    std::erase(numbers, number);
    return numbers;
}

bool isValueSame(uint16_t vid, ItemHandle libraryItem, ItemHandle setupItem) {
    // Text is compared after conversion to UTF-8, so the way it is stored makes no difference.
    if (valueKind(vid) == ValueKind::Text)
        return getUtf8String(libraryItem, vid) == getUtf8String(setupItem, vid);
    return findBytes(libraryItem, vid) == findBytes(setupItem, vid);
}

bool areValuesSame(const Numbers& vids, ItemHandle libraryItem, ItemHandle setupItem) {
    return std::ranges::all_of(vids, [&](uint16_t vid) { return isValueSame(vid, libraryItem, setupItem); });
}

bool areChildrenSame(const Numbers& tids, ItemHandle libraryItem, ItemHandle setupItem);

bool isChildSame(ItemHandle libraryChild, ItemHandle setupChild) {
    // The lists must also match in order, so the same values in another sequence make the items
    // differ.
    const Numbers vids = getValueList(libraryChild), tids = getTypeList(libraryChild);
    return vids == getValueList(setupChild) && areValuesSame(vids, libraryChild, setupChild) &&
           tids == getTypeList(setupChild) && areChildrenSame(tids, libraryChild, setupChild);
}

bool areChildrenSame(const Numbers& tids, ItemHandle libraryItem, ItemHandle setupItem) {
    return std::ranges::all_of(tids, [&](uint16_t tid) {
        // Equal counts ensure that the second iterator has a partner for each library item. With 3
        // items against 2, the third would have none.
        if (VM5_getItemCount(libraryItem, tid) != VM5_getItemCount(setupItem, tid)) return false;
        ItemIterator setupChildren(setupItem, tid);
        return std::ranges::all_of(ItemIterator(libraryItem, tid), [&](ItemHandle libraryChild) {
            return isChildSame(libraryChild, setupChildren.next());
        });
    });
}

} // namespace

bool libraryItemEquals(ItemHandle libraryItem, ItemHandle setupItem) {
    const Numbers vids = without(VID_UUID_STR, getValueList(libraryItem));
    const Numbers tids = without(TID_NOTES, getTypeList(libraryItem));
    return vids == without(VID_UUID_STR, getValueList(setupItem)) &&
           areValuesSame(vids, libraryItem, setupItem) &&
           tids == without(TID_NOTES, getTypeList(setupItem)) &&
           areChildrenSame(tids, libraryItem, setupItem);
}
