/*
 * Undoes and redoes changes to an open setup. Commands find their item by its path at each replay
 * instead of keeping a handle, because undoing an insertion deletes the item and redoing it
 * creates another one. Each command also links two revision numbers of the proxy, which show
 * whether commands follow each other directly and whether something else changed the setup in
 * between. Values are swapped with kept ones, items are saved as serialized snapshots, and moves
 * are simply reversed.
 */
#include "setup/store/velmora_undo_cmd.h"

#include <algorithm>
#include <utility>

#include "framework/base/translate.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/velmora_error.h"
#include "setup/store/velmora_undo_proxy.h"

using Velmora5::ItemHandle;
using Velmora5::KeptValue;

// ---- All commands

VelmoraUndoCmd::VelmoraUndoCmd(VelmoraUndoProxy& proxy, ItemHandle item, uint64_t revisionBefore)
    : path(item), proxy(proxy), revisionBefore(revisionBefore), revisionAfter(proxy.revision()) {}

const Velmora5::Session& VelmoraUndoCmd::session() const {
    return proxy.session();
}

// True if nothing changed the setup between the two commands and both concern the same item. A
// command from revision 3 to 4 is followed by one from 4 to 5, but not by one from 5 to 6.
bool VelmoraUndoCmd::follows(const VelmoraUndoCmd& earlier) const {
    return &earlier.proxy == &proxy && earlier.revisionAfter == revisionBefore && earlier.path == path;
}

// The child's path is this command's path plus one step. With the path A and the child B, later
// changes at A/B or A/B/C match, but those at A or A/D don't. The size is compared first, as the
// next conditions read that many steps.
bool VelmoraUndoCmd::isFollowedWithin(ItemPath::Step child, const VelmoraUndoCmd& later) const {
    const ItemPath::Steps &own = path.steps(), &others = later.path.steps();
    return &later.proxy == &proxy && later.revisionBefore == revisionAfter && others.size() > own.size() &&
           others[own.size()] == child && std::equal(own.begin(), own.end(), others.begin());
}

// Normally the setup is at `left`, and `reached` becomes current. If `left` is 5 but the setup is
// at 7, with 7 also the last number given out, `left` becomes 7 and `reached` 8. Both are
// references, so the caller's numbers are updated too. Listeners are told last, when the new
// revision is in place.
void VelmoraUndoCmd::replay(uint64_t& left, uint64_t& reached) {
    proxy.replayStarting.emit();
    const ItemHandle item = path.find(session().root());
    if (!item) throw VelmoraError(session());
    exchange(item);
    // After an unrecorded change, the result is a new state and needs a new number.
    if (left != proxy.currentRevision) {
        left = proxy.currentRevision;
        reached = ++proxy.lastRevision;
    }
    proxy.currentRevision = reached;
    proxy.replayFinished.emit();
    proxy.listeners.call([&](VelmoraUndoListener& listener) { tell(listener); });
}

// ---- Values

VelmoraUndoCmdInsertValue::VelmoraUndoCmdInsertValue(VelmoraUndoProxy& proxy, ItemHandle item,
                                                     uint64_t revisionBefore, Kind kind, KeptValue before)
    : VelmoraUndoCmd(proxy, item, revisionBefore), kind(kind), kept(std::move(before)) {}

// Keeps the value from before the earlier write, so one undo reverts both. Texts merge only with
// texts, while Set and Delete both merge with an earlier Set.
bool VelmoraUndoCmdInsertValue::mergeWith(quor::Command& earlier) {
    auto* const write = dynamic_cast<VelmoraUndoCmdInsertValue*>(&earlier);
    const Kind mergeable = kind == Kind::Text ? Kind::Text : Kind::Set;
    if (!write || write->kind != mergeable || write->kept.vid() != kept.vid() || !follows(*write))
        return false;
    takeOverStart(*write);
    kept = std::move(write->kept);
    return true;
}

quor::String VelmoraUndoCmdInsertValue::getName() const {
    switch (kind) {
        case Kind::Set:
            return quor::translate("Set Value (%0)").arg(kept.vid());
        case Kind::Delete:
            return quor::translate("Delete Value (%0)").arg(kept.vid());
        case Kind::Text:
            break;
    }
    return quor::translate("Insert String");
}

void VelmoraUndoCmdInsertValue::exchange(ItemHandle item) {
    KeptValue::exchange(item, {&kept, 1});
}

void VelmoraUndoCmdInsertValue::tell(VelmoraUndoListener& listener) const {
    listener.valueChanged(path, kept.vid());
}

// ---- Data

VelmoraUndoCmdInsertData::Data VelmoraUndoCmdInsertData::readData(ItemHandle item) {
    return {KeptValue(item, VID_DATA_SIZE), KeptValue(item, VID_DATA)}; // files have them in this order
}

VelmoraUndoCmdInsertData::VelmoraUndoCmdInsertData(VelmoraUndoProxy& proxy, ItemHandle item,
                                                   uint64_t revisionBefore, size_t insertedSize, Data before)
    : VelmoraUndoCmd(proxy, item, revisionBefore), insertedSize(insertedSize), kept(std::move(before)) {}

quor::String VelmoraUndoCmdInsertData::getName() const {
    return quor::translate("Insert Data (%0 bytes)").arg(insertedSize);
}

void VelmoraUndoCmdInsertData::exchange(ItemHandle item) {
    KeptValue::exchange(item, kept);
}

// One notification stands for both values, although VID_DATA_SIZE is exchanged as well.
void VelmoraUndoCmdInsertData::tell(VelmoraUndoListener& listener) const {
    listener.valueChanged(path, VID_DATA);
}

// ---- Items that come and go

VelmoraUndoCmdSerialized::Snapshot VelmoraUndoCmdSerialized::takeSnapshot(const Velmora5::Session& session,
                                                                          ItemHandle child) {
    // The group's index is saved along with the item, as restoreSnapshot() needs it if the item
    // comes back as the only one of its TID.
    return {session.toBytes(child), VM5_groupIndex(VM5_itemParentGroup(child))};
}

VelmoraUndoCmdSerialized::VelmoraUndoCmdSerialized(VelmoraUndoProxy& proxy, ItemHandle parent,
                                                   uint64_t revisionBefore, Kind kind, ItemPath::Step child,
                                                   Snapshot snapshot)
    : VelmoraUndoCmd(proxy, parent, revisionBefore),
      kind(kind),
      child(child),
      isAway(kind == Kind::Delete),
      snapshot(std::move(snapshot)) {}

quor::String VelmoraUndoCmdSerialized::getName() const {
    constexpr const char* names[] = {"Insert Items (%0)", "Insert Item (%0)", "Delete Item (%0)"};
    return quor::translate(names[static_cast<size_t>(kind)]).arg(child.tid);
}

// An insertion can absorb later changes inside the new item, because undo takes the snapshot only
// at that moment and so includes them. While the item is away there is nothing to change, so
// nothing is absorbed.
bool VelmoraUndoCmdSerialized::takeIn(const quor::Command& later) {
    const auto* const change = dynamic_cast<const VelmoraUndoCmd*>(&later);
    if (isAway || !change || !isFollowedWithin(child, *change)) return false;
    takeOverEnd(*change);
    return true;
}

void VelmoraUndoCmdSerialized::exchange(ItemHandle parent) {
    if (isAway)
        restoreSnapshot(parent);
    else
        saveSnapshot(parent);
    isAway = !isAway;
}

void VelmoraUndoCmdSerialized::tell(VelmoraUndoListener& listener) const {
    if (isAway)
        listener.itemsRemoved(path, child.tid, child.index, child.index);
    else
        listener.itemsInserted(path, child.tid, child.index, child.index);
}

void VelmoraUndoCmdSerialized::saveSnapshot(ItemHandle parent) {
    const ItemHandle item = Velmora5::getItemAt(parent, child.tid, child.index);
    if (!item) throwMissing();
    // Must precede the deletion, as the snapshot is then all that is left of the item.
    snapshot = takeSnapshot(session(), item);
    VM5_deleteItem(item);
}

void VelmoraUndoCmdSerialized::restoreSnapshot(ItemHandle parent) {
    Velmora5::Session kept;
    if (kept.openBytes(snapshot.file)) throw VelmoraError("Velmora failed to open buffer.", kept);
    const ItemHandle item = Velmora5::appendItem(parent, child.tid);
    if (!item) throw VelmoraError(session());
    if (VM5_copyContents(kept.root(), item)) {
        // Built before the new item is deleted again, since that call could replace the last
        // error.
        const VelmoraError error(session());
        VM5_deleteItem(item);
        throw error;
    }
    const uint32_t last = VM5_getItemCount(parent, child.tid) - 1u;
    // The group may be shorter than before. If it now has three items including this one, a saved
    // index of 5 becomes 2, and tell() reports the corrected index.
    child.index = std::min(child.index, last);
    VM5_moveItem(item, child.index);
    // The item is alone, so its group is new and has to be moved to its former position.
    if (last == 0) VM5_moveGroupIndex(VM5_itemParentGroup(item), static_cast<uint32_t>(snapshot.groupIndex));
    snapshot = {};
}

void VelmoraUndoCmdSerialized::throwMissing() const {
    if (kind == Kind::Append) {
        throw quor::InternalException(
            quor::String("VelmoraUndoCmdAppendItem: Unexpected item count for %0").arg(child.tid));
    }
    throw VelmoraError("Velmora failed to open redo buffer.", session());
}

// ---- Moved items

VelmoraUndoCmdMoveItem::VelmoraUndoCmdMoveItem(VelmoraUndoProxy& proxy, ItemHandle parent,
                                               uint64_t revisionBefore, uint16_t tid, uint32_t from,
                                               uint32_t to)
    : VelmoraUndoCmd(proxy, parent, revisionBefore), tid(tid), from(from), to(to) {}

void VelmoraUndoCmdMoveItem::move(const Velmora5::Session& session, ItemHandle parent, uint16_t tid,
                                  uint32_t from, uint32_t to) {
    const ItemHandle item = Velmora5::getItemAt(parent, tid, from);
    if (!item || VM5_moveItem(item, to)) throw VelmoraError(session);
}

quor::String VelmoraUndoCmdMoveItem::getName() const {
    return quor::translate("Move Item (%0) from %1 to %2").arg(tid).arg(from).arg(to);
}

// move() throws if the item is missing or the store refuses, so isMoved flips only after a
// successful move.
void VelmoraUndoCmdMoveItem::exchange(ItemHandle parent) {
    if (isMoved)
        move(session(), parent, tid, to, from);
    else
        move(session(), parent, tid, from, to);
    isMoved = !isMoved;
}

// Reports the direction just taken: for a move from 4 to 1, undo reports 1 to 4.
void VelmoraUndoCmdMoveItem::tell(VelmoraUndoListener& listener) const {
    if (isMoved)
        listener.itemMoved(path, tid, from, to);
    else
        listener.itemMoved(path, tid, to, from);
}
