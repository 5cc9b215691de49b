#include "setup/store/velmora_undo_cmd.h"

#include <algorithm>
#include <utility>

#include "framework/base/translate.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/velmora_error.h"
#include "setup/store/velmora_undo_proxy.h"

using Velmora5::ItemHandle;
using Velmora5::StoredBytes;

namespace {

/// Gives an item a value, or none, as it was kept.
void putValue(const Velmora5::Session& session, ItemHandle item, uint16_t vid,
              const std::optional<StoredBytes>& kept) {
    if (!kept)
        VM5_deleteValue(item, vid);
    else if (!Velmora5::writeBytes(item, vid, kept->data(), static_cast<uint32_t>(kept->size())))
        throw VelmoraError("VelmoraUndoCmdInsertValue: failed", session);
}

} // namespace

// ---- All commands

VelmoraUndoCmd::VelmoraUndoCmd(VelmoraUndoProxy& proxy, ItemHandle item, uint64_t revisionBefore)
    : path(item), proxy(proxy), revisionBefore(revisionBefore), revisionAfter(proxy.revision()) {}

const Velmora5::Session& VelmoraUndoCmd::session() const {
    return proxy.session();
}

bool VelmoraUndoCmd::joins(const VelmoraUndoCmd& earlier) {
    // Where the revisions don't meet, something was changed in between that can't be undone.
    if (&earlier.proxy != &proxy || earlier.revisionAfter != revisionBefore || earlier.path != path)
        return false;
    revisionBefore = earlier.revisionBefore;
    return true;
}

void VelmoraUndoCmd::replay(Direction direction) {
    proxy.replayStarting.emit();
    const ItemHandle item = path.find(session().root());
    if (!item) throw VelmoraError(session());
    change(direction, item);
    if (direction == Direction::Undo)
        moveRevision(revisionAfter, revisionBefore);
    else
        moveRevision(revisionBefore, revisionAfter);
    proxy.replayFinished.emit();
    proxy.listeners.call([&](VelmoraUndoListener& listener) { tell(direction, listener); });
}

void VelmoraUndoCmd::moveRevision(uint64_t& left, uint64_t& reached) const {
    // After a change that can't be undone, this leads to a state that never was there before.
    if (left != proxy.currentRevision) {
        left = proxy.currentRevision;
        reached = ++proxy.lastRevision;
    }
    proxy.currentRevision = reached;
}

// ---- Values

VelmoraUndoCmdInsertValue::VelmoraUndoCmdInsertValue(VelmoraUndoProxy& proxy, ItemHandle item,
                                                     uint64_t revisionBefore, Kind kind, uint16_t vid,
                                                     std::optional<StoredBytes> kept)
    : VelmoraUndoCmd(proxy, item, revisionBefore), kind(kind), vid(vid), kept(std::move(kept)) {}

bool VelmoraUndoCmdInsertValue::mergeWith(quor::Command& earlier) {
    auto* const write = dynamic_cast<VelmoraUndoCmdInsertValue*>(&earlier);
    const Kind mergeable = kind == Kind::Text ? Kind::Text : Kind::Set;
    if (!write || write->kind != mergeable || write->vid != vid || !joins(*write)) return false;
    kept = std::move(write->kept);
    return true;
}

quor::String VelmoraUndoCmdInsertValue::getName() const {
    switch (kind) {
        case Kind::Set:
            return quor::translate("Set Value (%0)").arg(vid);
        case Kind::Delete:
            return quor::translate("Delete Value (%0)").arg(vid);
        case Kind::Text:
            break;
    }
    return quor::translate("Insert String");
}

void VelmoraUndoCmdInsertValue::change(Direction, ItemHandle item) {
    std::optional<StoredBytes> present = Velmora5::findBytes(item, vid);
    putValue(session(), item, vid, kept);
    kept = std::move(present);
}

void VelmoraUndoCmdInsertValue::tell(Direction, VelmoraUndoListener& listener) const {
    listener.valueChanged(path, vid);
}

// ---- Data

VelmoraUndoCmdInsertData::Data VelmoraUndoCmdInsertData::readData(ItemHandle item) {
    return {Velmora5::findBytes(item, VID_DATA), Velmora5::findBytes(item, VID_DATA_SIZE)};
}

VelmoraUndoCmdInsertData::VelmoraUndoCmdInsertData(VelmoraUndoProxy& proxy, ItemHandle item,
                                                   uint64_t revisionBefore, size_t insertedSize, Data kept)
    : VelmoraUndoCmd(proxy, item, revisionBefore), insertedSize(insertedSize), kept(std::move(kept)) {}

quor::String VelmoraUndoCmdInsertData::getName() const {
    return quor::translate("Insert Data (%0 bytes)").arg(insertedSize);
}

void VelmoraUndoCmdInsertData::change(Direction, ItemHandle item) {
    Data present = readData(item);
    putValue(session(), item, VID_DATA, kept.bytes);
    putValue(session(), item, VID_DATA_SIZE, kept.size);
    kept = std::move(present);
}

void VelmoraUndoCmdInsertData::tell(Direction, VelmoraUndoListener& listener) const {
    listener.valueChanged(path, VID_DATA);
}

// ---- Items that come and go

VelmoraUndoCmdSerialized::VelmoraUndoCmdSerialized(VelmoraUndoProxy& proxy, ItemHandle parent,
                                                   uint64_t revisionBefore, Kind kind, ItemPath::Step child,
                                                   std::vector<char> snapshot)
    : VelmoraUndoCmd(proxy, parent, revisionBefore),
      kind(kind),
      child(child),
      snapshot(std::move(snapshot)) {}

quor::String VelmoraUndoCmdSerialized::getName() const {
    constexpr const char* names[] = {"Insert Items (%0)", "Insert Item (%0)", "Delete Item (%0)"};
    return quor::translate(names[static_cast<size_t>(kind)]).arg(child.tid);
}

void VelmoraUndoCmdSerialized::change(Direction direction, ItemHandle parent) {
    if (isInsertion(direction))
        restoreSnapshot(parent);
    else
        saveSnapshot(parent);
}

void VelmoraUndoCmdSerialized::tell(Direction direction, VelmoraUndoListener& listener) const {
    if (isInsertion(direction))
        listener.itemsInserted(path, child.tid, child.index, child.index);
    else
        listener.itemsRemoved(path, child.tid, child.index, child.index);
}

void VelmoraUndoCmdSerialized::saveSnapshot(ItemHandle parent) {
    const ItemHandle item = Velmora5::getItemAt(parent, child.tid, child.index);
    if (!item) throwMissing();
    snapshot = session().toBytes(item);
    VM5_deleteItem(item);
}

void VelmoraUndoCmdSerialized::restoreSnapshot(ItemHandle parent) {
    Velmora5::Session kept;
    if (kept.openBytes(snapshot)) throw VelmoraError("Velmora failed to open buffer.", kept);
    const ItemHandle item = Velmora5::appendItem(parent, child.tid);
    if (!item) throw VelmoraError(session());
    if (VM5_copyContents(kept.root(), item)) {
        const VelmoraError error(session());
        VM5_deleteItem(item);
        throw error;
    }
    const uint32_t last = VM5_getItemCount(parent, child.tid) - 1u;
    child.index = std::min(child.index, last);
    VM5_moveItem(item, child.index);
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

void VelmoraUndoCmdMoveItem::change(Direction direction, ItemHandle parent) {
    if (direction == Direction::Undo)
        move(session(), parent, tid, to, from);
    else
        move(session(), parent, tid, from, to);
}

void VelmoraUndoCmdMoveItem::tell(Direction direction, VelmoraUndoListener& listener) const {
    if (direction == Direction::Undo)
        listener.itemMoved(path, tid, to, from);
    else
        listener.itemMoved(path, tid, from, to);
}
