/*
 * Saves the states of an item as the bytes of a small store session, and merges such bytes into an
 * item again. Merging goes down level by level: states are matched by VID_IDNUM, their references
 * by VID_RID, and at each level only values that differ are written. Items that have a match are
 * thus kept, not deleted and made anew.
 */
#include "features/leds/state_list_blob.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/store_items.h"
#include "setup/store/velmora_error.h"

using Velmora5::ItemHandle;

namespace {

/// Opens a blob. Throws if it is damaged.
Velmora5::Session openBlob(const quor::Variant& blob) {
    Velmora5::Session session;
    // An empty blob gives an empty session, so the merge finds no source states and removes those
    // of the target.
    if (blob.isEmpty()) return session;
    if (!blob.bytes()) throw quor::VariantTypeException();
    if (session.openBytes(*blob.bytes())) throw VelmoraError("Velmora failed to open buffer.", session);
    return session;
}

/// Copies the values that differ.
void copyValues(const SetupItemAdaptor& source, SetupItemAdaptor& target) {
    for (const uint16_t vid : target.getValueList())
        if (!source.hasValue(vid)) target.deleteValue(vid);
    // Compares before writing: a new VID_DATA_SIZE would change how much of VID_DATA is read.
    std::vector<uint16_t> changed = source.getValueList();
    std::erase_if(changed, [&](uint16_t vid) {
        return target.hasValue(vid) && target.getBytes(vid) == source.getBytes(vid);
    });
    for (const uint16_t vid : changed) {
        const Velmora5::StoredBytes bytes = source.getBytes(vid);
        target.setValue(vid, {bytes.data(), bytes.size()});
    }
}

using Merge = std::function<void(const SetupItemAdaptor& source, SetupItemAdaptor& target)>;

/// Merges each child of the source into the target's child with the same key. Adds missing children, and
/// removes others.
void mergeChildren(const SetupItemAdaptor& source, SetupItemAdaptor& target, uint16_t tid, uint16_t keyVid,
                   const Merge& merge) {
    // Items without the key count as having key 0, and match each other.
    const auto keyOf = [&](const SetupItemAdaptor& item) { return item.getValueOr<uint16_t>(keyVid, 0); };
    std::vector<SetupItemAdaptor> unmatched;
    // Collected before anything is appended or removed, so that the loops below don't walk over
    // children that are changing.
    for (const SetupItemAdaptor child : target.childRange(tid)) unmatched.push_back(child);
    for (const SetupItemAdaptor child : source.childRange(tid)) {
        const auto match = std::ranges::find(unmatched, keyOf(child), keyOf);
        SetupItemAdaptor merged = match == unmatched.end() ? target.appendItem(tid) : *match;
        // A target child is used once. If the source has keys 1, 1 and the target 1, 2, the first
        // 1 is merged, the second is appended, and 2 is removed.
        if (match != unmatched.end()) unmatched.erase(match);
        merge(child, merged);
    }
    for (SetupItemAdaptor& child : unmatched) child.remove();
}

void mergeState(const SetupItemAdaptor& source, SetupItemAdaptor& target) {
    copyValues(source, target);
    mergeChildren(source, target, TID_REFERENCE, VID_RID, copyValues);
}

} // namespace

quor::Variant saveStatesToBlob(const SetupItemAdaptor& item) {
    const Velmora5::Session session;
    for (const ItemHandle state : Velmora5::ItemIterator(item.storeItem(), TID_STATE))
        VM5_copyItem(state, session.root());
    return session.toBytes();
}

void mergeStatesFromBlob(SetupItemAdaptor target, const quor::Variant& blob) {
    // Must come before the merge: if it throws, the target is still untouched.
    const Velmora5::Session session = openBlob(blob);
    mergeChildren(session.root(), target, TID_STATE, VID_IDNUM, mergeState);
}
