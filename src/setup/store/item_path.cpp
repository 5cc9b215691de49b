/*
 * Remembers an item's position as steps of TID and index, collected upwards and then reversed, so
 * that find can follow them down from a given root.
 */
#include "setup/store/item_path.h"

#include <algorithm>

#include "setup/store/store_items.h"

using Velmora5::ItemHandle;

ItemPath::ItemPath(ItemHandle item) {
    // The root has no parent and adds no step, so its path is empty and find returns the root it
    // was given.
    for (; item && VM5_getParent(item); item = VM5_getParent(item)) {
        int32_t index = 0;
        const uint16_t tid = VM5_getTid(item, &index);
        stepsDown.push_back({tid, static_cast<uint32_t>(index)});
    }
    std::ranges::reverse(stepsDown);
}

ItemHandle ItemPath::find(ItemHandle root) const {
    ItemHandle item = root;
    for (const Step& step : stepsDown) item = Velmora5::getItemAt(item, step.tid, step.index);
    return item;
}
