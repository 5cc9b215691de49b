#include "setup/store/velmora_undo_proxy.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "framework/base/log.h"
#include "framework/base/translate.h"
#include "framework/models/undo_handler.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/velmora_error.h"
#include "setup/store/velmora_undo_cmd.h"

using Velmora5::ItemHandle;
using ItemKind = VelmoraUndoCmdSerialized::Kind;
using ChangeKind = VelmoraUndoCmdInsertValue::Kind;

void VelmoraUndoProxy::addListener(VelmoraUndoListener* listener) {
    if (!listeners.contains(listener)) listeners.add(listener);
}

bool VelmoraUndoProxy::contains(ItemHandle item) const {
    return item && VM5_getItemSession(item) == store.handle() && !VM5_isItemDetached(item);
}

/// Counts a change that was made, and gives its command to the undo handler.
template <class Command, class... Details>
bool VelmoraUndoProxy::record(ItemHandle item, Details&&... details) {
    const uint64_t before = std::exchange(currentRevision, ++lastRevision);
    if (!isRecording()) return true;
    try {
        undoHandler->addCommand(
            std::make_unique<Command>(*this, item, before, std::forward<Details>(details)...));
        return true;
    } catch (...) {
        return false;
    }
}

// ---- Values

template <class Kind, class Write>
bool VelmoraUndoProxy::changeValue(ItemHandle item, uint16_t vid, Kind kind, Write write) {
    if (!contains(item)) return false;
    Velmora5::KeptValue before(item, vid);
    if (!write()) return false;
    if (before.isHeldBy(item)) return true;
    return record<VelmoraUndoCmdInsertValue>(item, kind, std::move(before));
}

bool VelmoraUndoProxy::setValue(ItemHandle item, uint16_t vid, std::span<const char> bytes) {
    if (bytes.empty()) return deleteValue(item, vid);
    if (vid == VID_DATA) return insertData(item, bytes); // the length of the data is a value too
    return changeValue(item, vid, ChangeKind::Set, [&] {
        return Velmora5::writeBytes(item, vid, bytes.data(), static_cast<uint32_t>(bytes.size()));
    });
}

bool VelmoraUndoProxy::deleteValue(ItemHandle item, uint16_t vid) {
    return changeValue(item, vid, ChangeKind::Delete, [&] { return VM5_deleteValue(item, vid) == 0; });
}

bool VelmoraUndoProxy::setUtf8(ItemHandle item, uint16_t vid, const std::string& text) {
    return changeValue(item, vid, ChangeKind::Text, [&] { return Velmora5::setUtf8(item, vid, text); });
}

bool VelmoraUndoProxy::setRawString(ItemHandle item, uint16_t vid, const std::string& text) {
    return changeValue(item, vid, ChangeKind::Text, [&] { return Velmora5::setRawString(item, vid, text); });
}

bool VelmoraUndoProxy::insertData(ItemHandle item, std::span<const char> bytes) {
    if (!contains(item)) return false;
    VelmoraUndoCmdInsertData::Data before = VelmoraUndoCmdInsertData::readData(item);
    if (bytes.empty()) {
        VM5_deleteValue(item, VID_DATA);
        VM5_deleteValue(item, VID_DATA_SIZE);
    } else if (!Velmora5::insertData(item, bytes)) {
        return false;
    }
    if (std::ranges::all_of(before, [&](const auto& value) { return value.isHeldBy(item); })) return true;
    return record<VelmoraUndoCmdInsertData>(item, bytes.size(), std::move(before));
}

// ---- Items

ItemHandle VelmoraUndoProxy::appendItem(ItemHandle parent, uint16_t tid) {
    if (!contains(parent)) return nullptr;
    const uint32_t index = VM5_getItemCount(parent, tid);
    const ItemHandle item = Velmora5::appendItem(parent, tid);
    if (!item) throw VelmoraError(store);
    const ItemPath::Step child{tid, index};
    return record<VelmoraUndoCmdSerialized>(parent, ItemKind::Append, child) ? item : nullptr;
}

ItemHandle VelmoraUndoProxy::appendCopyOf(ItemHandle parent, ItemHandle source) {
    const uint16_t tid = VM5_getTid(source, nullptr);
    if (!contains(parent) || tid == 0) return nullptr;
    const uint32_t index = VM5_getItemCount(parent, tid);
    const ItemHandle item = VM5_copyItem(source, parent);
    if (!item) return nullptr;
    const ItemPath::Step child{tid, index};
    return record<VelmoraUndoCmdSerialized>(parent, ItemKind::Copy, child) ? item : nullptr;
}

bool VelmoraUndoProxy::deleteItem(ItemHandle parent, uint16_t tid, uint32_t index) {
    const ItemHandle item = contains(parent) ? Velmora5::getItemAt(parent, tid, index) : nullptr;
    if (!item) return false;
    VelmoraUndoCmdSerialized::Snapshot snapshot{};
    if (isRecording()) snapshot = VelmoraUndoCmdSerialized::takeSnapshot(store, item);
    VM5_deleteItem(item);
    const ItemPath::Step child{tid, index};
    return record<VelmoraUndoCmdSerialized>(parent, ItemKind::Delete, child, std::move(snapshot));
}

bool VelmoraUndoProxy::deleteItems(ItemHandle parent, uint16_t tid) {
    if (!contains(parent)) return false;
    const uint16_t count = VM5_getItemCount(parent, tid);
    if (count == 0) return true;
    const quor::String name = quor::translate("Delete item blocks (%0)").arg(tid);
    const bool isMacro = undoHandler && undoHandler->beginMacro(name);
    bool areDeleted = true;
    try {
        for (uint32_t index = count; index-- > 0;) areDeleted &= deleteItem(parent, tid, index);
    } catch (...) {
        if (isMacro) undoHandler->endMacro();
        throw;
    }
    if (isMacro) undoHandler->endMacro();
    return areDeleted;
}

bool VelmoraUndoProxy::moveItem(ItemHandle parent, uint16_t tid, uint32_t from, uint32_t to) {
    if (!contains(parent)) return false;
    if (from == to) return true;
    VelmoraUndoCmdMoveItem::move(store, parent, tid, from, to);
    return record<VelmoraUndoCmdMoveItem>(parent, tid, from, to);
}

bool VelmoraUndoProxy::moveCurrentItem(ItemHandle item, uint32_t to) {
    int32_t index = 0;
    const uint16_t tid = VM5_getTid(item, &index);
    if (tid == 0) {
        quor::logging::Log::writeError("VelmoraUndoProxy::moveCurrentItem: Could not get parent TID/index");
        return false;
    }
    return moveItem(VM5_getParent(item), tid, static_cast<uint32_t>(index), to);
}
