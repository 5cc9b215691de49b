/*
 * Removes from an exported store what the display has no use for: disabled pages and channels,
 * images without a user, and automatic items that nothing needs. The steps delete items in place
 * in the same store, so each sees what the earlier ones have left. References decide whether an
 * image stays, and those that lose their target are removed at the end of optimizeSetup.
 */
#include <ranges>
#include <unordered_set>

#include "exchange/export/export_steps.h"
#include "exchange/export/output_merge.h"
#include "exchange/export/stored_references.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/ids.h"
#include "setup/store/reference_labels.h"

using Velmora5::getValueOr;
using Velmora5::ItemHandle;
using Velmora5::ItemIterator;

namespace {

void deleteChildrenIf(ItemHandle parent, uint16_t tid, const std::function<bool(ItemHandle)>& goes) {
    // The children are gathered before the first one is deleted, so the iterator never walks over
    // a list that is changing.
    std::vector<ItemHandle> gone;
    for (const ItemHandle child : ItemIterator(parent, tid))
        if (goes(child)) gone.push_back(child);
    for (const ItemHandle child : gone | std::views::reverse) VM5_deleteItem(child);
}

bool isDisabledItem(ItemHandle item) {
    // An item without the value counts as enabled.
    return !getValueOr<bool>(item, VID_ENABLED, true);
}

bool showsImages(ItemHandle user) {
    // Starts at the owner itself and climbs to the root, as a reference can lie deep within a
    // gauge. An image that is used only from elsewhere isn't kept.
    for (; user; user = VM5_getParent(user)) {
        const uint16_t tid = VM5_getTid(user, nullptr);
        if (tid == TID_GAUGE || tid == TID_BITMAP_SEL || tid == TID_OUTPUT) return true;
    }
    return false;
}

/// Returns the channels and sensors that the program has made for other items.
std::vector<ItemHandle> automaticItems(ItemHandle contents) {
    std::vector<ItemHandle> items;
    // Predefined items are left out even if they are automatic, so optimizeSetup never offers them
    // for deletion.
    for (const uint16_t tid : Velmora5::getTypeList(contents))
        if (tid == TID_OUTPUT || sensorTypeInfo(tid).tid != 0)
            for (const ItemHandle item : ItemIterator(contents, tid))
                if (getValueOr<bool>(item, VID_AUTO, false) && !getValueOr<bool>(item, VID_PREDEFINED, false))
                    items.push_back(item);
    return items;
}

/// A gauge that keeps a filter running, whatever page is shown.
struct StageMonitor {
    SetupItemAdaptor gauge;
    std::string stageName;
};

// Cuts the references from automatic hidden gauges to their filters. With them in place, each
// filter would seem to be needed just because a gauge watches it.
std::vector<StageMonitor> detachStageMonitors(const SetupItemAdaptor& contents) {
    std::vector<StageMonitor> monitors;
    for (const SetupItemAdaptor& page : contents.childRange(TID_SCREEN_PAGES))
        for (SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) {
            if (gauge.getInteger(VID_GAUGE) != GAUGE_HIDDEN || !gauge.getBool(VID_AUTO, false)) continue;
            const SetupItemAdaptor stage = gauge.getReference(RID_CHANNEL);
            if (!stage.getBool(VID_AUTO, false) || !stage.getBool(VID_NJ_MOD_TYPE, false)) continue;
            // The name is kept instead of the item, as the filter may be deleted before
            // restoreStageMonitors looks for it.
            monitors.push_back({gauge, stage.getUtf8String(VID_NAME)});
            gauge.removeReference(RID_CHANNEL);
        }
    return monitors;
}

/// Restores one gauge for each filter that was kept, and removes the others.
void restoreStageMonitors(const SetupItemAdaptor& contents, const std::vector<StageMonitor>& monitors) {
    std::unordered_set<std::string> monitored;
    for (auto [gauge, stageName] : monitors) {
        const SetupItemAdaptor stage = contents.findChild(TID_OUTPUT, stageName);
        // insert fails for a name that was seen before. With monitors for A, A and B, where B has
        // been deleted, only the first gauge stays.
        if (stage && monitored.insert(stageName).second)
            gauge.createReference(RID_CHANNEL, VID_NAME, stage);
        else
            gauge.remove();
    }
}

} // namespace

void dropDisabledPages(SetupExport& work) {
    deleteChildrenIf(work.contents.storeItem(), TID_SCREEN_PAGES, [](ItemHandle page) {
        // The page with the id PAGE_ALL_SCREENS stays even if it is disabled.
        return isDisabledItem(page) && getValueOr<uint16_t>(page, VID_IDNUM, 0) != PAGE_ALL_SCREENS;
    });
}

void dropUnusedImages(SetupExport& work) {
    std::unordered_set<ItemHandle> used;
    // Only references that still exist count, so images used by pages or channels that were
    // deleted before go as well.
    for (const StoredReference& reference : listStoredReferences(work.store.root()))
        if (showsImages(reference.owner)) used.insert(reference.target);
    deleteChildrenIf(work.store.root(), TID_BITMAP, [&](ItemHandle image) { return !used.contains(image); });
}

void dropDisabledChannels(SetupExport& work) {
    const auto monitorsDisabled = [](ItemHandle gauge) {
        return getValueOr<uint16_t>(gauge, VID_GAUGE, 0) == GAUGE_HIDDEN &&
               isDisabledItem(VM5_getReference(gauge, RID_CHANNEL));
    };
    // These gauges have to go before the channels, as the test reads the channel's state through
    // the reference.
    for (const ItemHandle page : ItemIterator(work.contents.storeItem(), TID_SCREEN_PAGES))
        deleteChildrenIf(page, TID_GAUGE, monitorsDisabled);
    deleteChildrenIf(work.contents.storeItem(), TID_OUTPUT, isDisabledItem);

    const auto raisesNothing = [](ItemHandle gauge) {
        return getValueOr<uint16_t>(gauge, VID_GAUGE, 0) == GAUGE_EVENT &&
               !VM5_getReference(gauge, RID_INPUT);
    };
    // Runs after the channels are deleted, so that it also finds event gauges that have lost their
    // input with them.
    for (const ItemHandle page : ItemIterator(work.contents.storeItem(), TID_SCREEN_PAGES))
        deleteChildrenIf(page, TID_GAUGE, raisesNothing);
}

void optimizeSetup(SetupExport& work) {
    // Displays don't need the labels of references.
    for (const StoredReference& reference : listStoredReferences(work.store.root()))
        ReferenceLabels().writeTo(reference.item);
    mergeAutomaticOutputs(work.contents.storeItem());
    // The order matters: the monitors are detached, the unneeded items deleted, and only then the
    // gauges of the remaining filters connected again.
    const std::vector<StageMonitor> monitors = detachStageMonitors(work.contents);
    deleteUnlessNeeded(work.store.root(), automaticItems(work.contents.storeItem()));
    restoreStageMonitors(work.contents, monitors);
    // Deleting items can leave references without a target, so this comes last and lists the
    // references afresh.
    for (const StoredReference& reference : listStoredReferences(work.store.root()))
        if (!reference.target) VM5_deleteItem(reference.item);
}
