#include <ranges>
#include <unordered_set>

#include "exchange/export/export_steps.h"
#include "exchange/export/output_merge.h"
#include "exchange/export/stored_references.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"

using Velmora5::getValueOr;
using Velmora5::ItemHandle;
using Velmora5::ItemIterator;

namespace {

void deleteChildrenIf(ItemHandle parent, uint16_t tid, const std::function<bool(ItemHandle)>& goes) {
    std::vector<ItemHandle> gone;
    for (const ItemHandle child : ItemIterator(parent, tid))
        if (goes(child)) gone.push_back(child);
    for (const ItemHandle child : gone | std::views::reverse) VM5_deleteItem(child);
}

bool isDisabledItem(ItemHandle item) {
    return !getValueOr<bool>(item, VID_ENABLED, true);
}

bool showsImages(ItemHandle user) {
    for (; user; user = VM5_getParent(user)) {
        const uint16_t tid = VM5_getTid(user, nullptr);
        if (tid == TID_GAUGE || tid == TID_BITMAP_SEL || tid == TID_OUTPUT) return true;
    }
    return false;
}

/// The channels and sensors that the program has made for others.
std::vector<ItemHandle> automaticItems(ItemHandle contents) {
    std::vector<ItemHandle> items;
    for (const uint16_t tid : Velmora5::getTypeList(contents))
        if (tid == TID_OUTPUT || sensorTypeInfo(tid).tid != 0)
            for (const ItemHandle item : ItemIterator(contents, tid))
                if (getValueOr<bool>(item, VID_AUTO, false) && !getValueOr<bool>(item, VID_PREDEFINED, false))
                    items.push_back(item);
    return items;
}

} // namespace

void dropDisabledPages(SetupExport& work) {
    deleteChildrenIf(work.contents.storeItem(), TID_SCREEN_PAGES, [](ItemHandle page) {
        return isDisabledItem(page) && getValueOr<uint16_t>(page, VID_IDNUM, 0) != PAGE_ALL_SCREENS;
    });
}

void dropUnusedImages(SetupExport& work) {
    std::unordered_set<ItemHandle> used;
    for (const StoredReference& reference : listStoredReferences(work.store.root()))
        if (showsImages(reference.owner)) used.insert(reference.target);
    deleteChildrenIf(work.store.root(), TID_BITMAP, [&](ItemHandle image) { return !used.contains(image); });
}

void dropDisabledChannels(SetupExport& work) {
    const auto monitorsDisabled = [](ItemHandle gauge) {
        return getValueOr<uint16_t>(gauge, VID_GAUGE, 0) == GAUGE_HIDDEN &&
               isDisabledItem(VM5_getReference(gauge, RID_CHANNEL));
    };
    for (const ItemHandle page : ItemIterator(work.contents.storeItem(), TID_SCREEN_PAGES))
        deleteChildrenIf(page, TID_GAUGE, monitorsDisabled);
    deleteChildrenIf(work.contents.storeItem(), TID_OUTPUT, isDisabledItem);
}

void optimizeSetup(SetupExport& work) {
    mergeAutomaticOutputs(work.contents.storeItem());
    deleteUnlessNeeded(work.store.root(), automaticItems(work.contents.storeItem()));
    for (const StoredReference& reference : listStoredReferences(work.store.root()))
        if (!reference.target) VM5_deleteItem(reference.item);
}
