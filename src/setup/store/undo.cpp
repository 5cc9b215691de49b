/*
 * Carries out changes to the items and values of a session and records them as commands for the
 * undo handler. A method first creates a `Call`, which notes whether to record and turns the hook
 * off, then lets the store make the change and pushes a command if something changed. For values,
 * the former content is kept before the write and compared afterwards. Items that come are
 * collected after the change, and items that go are taken out of the tree instead of being
 * destroyed, so that they can be put back. Listeners hear of a command before the handler receives
 * it.
 */
#include "setup/store/undo.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/narrow_cast.h"
#include "framework/models/undo_handler.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"
#include "setup/store/undo_cmd.h"

namespace Velmora5 {

namespace {

// Inserting data changes both values, so both are kept for undo.
constexpr uint16_t dataVids[] = {VID_DATA, VID_DATA_SIZE};

/// Returns the children of a TID from this index on.
std::vector<ItemHandle> childrenFrom(ItemHandle parent, uint16_t tid, uint32_t first) {
    std::vector<ItemHandle> children;
    // With the count from before a change as `first`, this yields just the new children: with 3
    // before and 2 appended, those at 3 and 4.
    for (uint32_t index = first; index < VM5_getItemCount(parent, tid); ++index)
        children.push_back(VM5_getItem(parent, tid, index));
    return children;
}

std::vector<ItemHandle> referencesOf(ItemHandle item, uint16_t number) {
    std::vector<ItemHandle> references = childrenFrom(item, TID_REFERENCE, 0);
    // A reference without a readable VID_RID gives `nullopt`, which differs from any number, so it
    // is left out too.
    std::erase_if(references, [&](ItemHandle each) { return findValue<uint16_t>(each, VID_RID) != number; });
    return references;
}

void dropUnchanged(UndoChanges& changes, ItemHandle item) {
    const auto isUnchanged = [&](const KeptValue& value) { return value.isHeldBy(item); };
    // Values that the item still holds need no undo. Writing the same number again thus leaves no
    // step.
    changes.values.erase(std::ranges::remove_if(changes.values, isUnchanged).begin(), changes.values.end());
}

} // namespace

/// Disables the undo hook during a call, so that the store makes the change itself.
class Undo::Call {
  public:
    explicit Call(const Undo& undo) : isRecorded(undo.isRecording()), direct(undo.session.handle()) {}

    // Must stay declared before `direct`: members are initialized in this order, and `isRecording`
    // would return false once the hook is disabled.
    const bool isRecorded;

  private:
    // Lasts until the method returns or throws, so the store calls in between don't come back to
    // this object.
    const ScopedUndoDisable direct;
};

Undo::Undo(const Session& session, quor::UndoHandler* handler) : session(session.handle()), handler(handler) {
    VM5_setUndoHook(session.handle(), this);
}

Undo::~Undo() {
    // The store holds a plain pointer to this object, which must be gone before the object is.
    VM5_setUndoHook(session.handle(), nullptr);
}

void Undo::addListener(UndoListener* listener) {
    // A listener that is added twice would otherwise be told twice of the same command.
    if (!listeners.contains(listener)) listeners.add(listener);
}

bool Undo::isRecording() const {
    // While the handler executes a command, the changes that it makes must not become new
    // commands. Without a handler, changes are made but not recorded.
    return handler && VM5_isUndoEnabled(session.handle()) && !handler->isExecuting();
}

void Undo::push(ItemHandle item, UndoStepKind kind, uint32_t number, UndoChanges changes) {
    push(std::make_unique<UndoCmdContents>(*this, item, kind, number, std::move(changes)));
}

void Undo::push(std::unique_ptr<UndoCmd> command) {
    // The listeners come first because `command` is null after the move. The handler must not be
    // null here, so callers push only if their call is recorded.
    listeners.call([&](UndoListener& listener) { command->notify(listener); });
    handler->addCommand(std::move(command));
}

// ---- Values

template <class Write>
uint32_t Undo::changeValues(ItemHandle item, std::span<const uint16_t> vids, UndoStepKind kind,
                            uint32_t number, Write write) {
    const Call call(*this);
    if (!call.isRecorded) return write();
    UndoChanges changes;
    // The former values must be kept before `write` runs, as they are lost afterwards.
    for (const uint16_t vid : vids) changes.values.emplace_back(item, vid);
    const uint32_t result = write();
    // The value may have changed despite an error, for example if a text was cut.
    dropUnchanged(changes, item);
    if (!changes.values.empty()) push(item, kind, number, std::move(changes));
    return result;
}

uint32_t Undo::setValue(ItemHandle item, uint16_t vid, const void* bytes, uint32_t length) {
    return changeValues(item, {&vid, 1}, UndoStepKind::SetValue, vid,
                        [&] { return VM5_setValue(item, vid, bytes, length); });
}

uint32_t Undo::setUtf8(ItemHandle item, uint16_t vid, const char* text) {
    return changeValues(item, {&vid, 1}, UndoStepKind::SetText, vid,
                        [&] { return VM5_setUtf8(item, vid, text); });
}

uint32_t Undo::setUtf16(ItemHandle item, uint16_t vid, const char16_t* text) {
    return changeValues(item, {&vid, 1}, UndoStepKind::SetText, vid,
                        [&] { return VM5_setUtf16(item, vid, text); });
}

uint32_t Undo::deleteValue(ItemHandle item, uint16_t vid) {
    // If the item lacks the value, nothing differs afterwards and no command is pushed.
    return changeValues(item, {&vid, 1}, UndoStepKind::DeleteValue, vid,
                        [&] { return VM5_deleteValue(item, vid); });
}

uint32_t Undo::allocData(ItemHandle item, uint32_t size) {
    return changeValues(item, dataVids, UndoStepKind::InsertData, size,
                        [&] { return VM5_allocData(item, size); });
}

uint32_t Undo::insertData(ItemHandle item, const VM5_FileParams* source, uint64_t offset) {
    // Asks `isRecording` directly, without a `Call` of its own. A `Call` here would disable the
    // hook, and the one in `changeValues` would then record nothing.
    if (isRecording() && (source->flags != VM5_FILE_MEMORY || offset != 0))
        throw quor::InternalException("Inserting data from file not supported by velmora undo system");
    // The size is narrowed just for the command's number. Without recording, the full 64-bit size
    // reaches the store through `source`.
    const auto size = isRecording() ? quor::narrow_cast<uint32_t>(source->size) : 0;
    return changeValues(item, dataVids, UndoStepKind::InsertData, size,
                        [&] { return VM5_insertData(item, source, offset); });
}

uint32_t Undo::copyValues(ItemHandle source, ItemHandle destination) {
    // VIDs that the source lacks are not affected by the copy, so its list is enough.
    return changeValues(destination, getValueList(source), UndoStepKind::CopyValues, 0,
                        [&] { return VM5_copyValues(source, destination); });
}

uint32_t Undo::copyValue(uint16_t vid, ItemHandle source, ItemHandle destination) {
    return changeValues(destination, {&vid, 1}, UndoStepKind::CopyValues, vid,
                        [&] { return VM5_copyValue(vid, source, destination); });
}

uint32_t Undo::writeValue(SessionHandle session, ValueHandle value, uint32_t offset, const void* bytes,
                          uint32_t length) {
    const Call call(*this);
    // The store passes a handle of the value here, not the item and VID that a kept value is made
    // from.
    if (call.isRecorded)
        throw quor::InternalException("writeValue command not supported by velmora undo system");
    return VM5_writeValue(session, value, offset, bytes, length);
}

// ---- Items that come

uint32_t Undo::appendItems(ItemHandle item, uint16_t tid, uint32_t count) {
    const Call call(*this);
    // This is also the index of the first new child, so it must be read before appending.
    const uint32_t first = VM5_getItemCount(item, tid);
    const uint32_t error = VM5_appendItems(item, tid, count);
    if (call.isRecorded && !error && count > 0)
        push(item, UndoStepKind::AppendItems, tid, {{}, ItemSet(childrenFrom(item, tid, first)), {}});
    return error;
}

ItemHandle Undo::copyItem(ItemHandle source, ItemHandle destination) {
    // If the source is a root, its contents are copied into the destination itself.
    if (!VM5_itemParentGroup(source)) return copyContents(source, destination) ? nullptr : destination;
    // Comes after the case of a root, because `copyContents` makes its own `Call` and would find
    // the hook disabled inside this one.
    const Call call(*this);
    const ItemHandle copy = VM5_copyItem(source, destination);
    if (call.isRecorded && copy)
        push(destination, UndoStepKind::CopyItem, VM5_getTid(copy, nullptr), {{}, ItemSet({copy}), {}});
    return copy;
}

uint32_t Undo::copyContents(ItemHandle source, ItemHandle destination) {
    const Call call(*this);
    if (!call.isRecorded) return VM5_copyContents(source, destination);
    UndoChanges changes;
    // Keeps what the destination holds under the source's VIDs, including the fact that a value is
    // missing.
    for (const uint16_t vid : getValueList(source)) changes.values.emplace_back(destination, vid);
    std::vector<std::pair<uint16_t, uint32_t>> counts;
    // The copies are appended behind the children that the destination already has. These counts
    // tell later where the copies of a TID start.
    for (const uint16_t tid : getTypeList(source))
        counts.emplace_back(tid, VM5_getItemCount(destination, tid));
    if (const uint32_t error = VM5_copyContents(source, destination)) return error;

    dropUnchanged(changes, destination);
    std::vector<ItemHandle> copies;
    for (const auto& [tid, count] : counts)
        std::ranges::copy(childrenFrom(destination, tid, count), std::back_inserter(copies));
    changes.inserted = ItemSet(copies);
    // Copying an empty item, or one whose values are all the same and that has no children, leaves
    // no step.
    if (!changes.values.empty() || !copies.empty())
        push(destination, UndoStepKind::CopyContents, 0, std::move(changes));
    return VM5_ERROR_NONE;
}

uint32_t Undo::restoreItem(ItemHandle item) {
    if (!item) return VM5_ERROR_TYPE_NOT_FOUND;
    const Call call(*this);
    const uint32_t error = VM5_restoreItem(item);
    // A restored item is recorded as one that came, just like an appended one.
    if (call.isRecorded && !error)
        push(item, UndoStepKind::RestoreItem, VM5_getTid(item, nullptr), {{}, ItemSet({item}), {}});
    return error;
}

// ---- Items that go

uint32_t Undo::removeItems(UndoStepKind kind, const std::vector<ItemHandle>& items) {
    // Needs a recorded call, since it pushes without asking again. An empty list gives an error
    // and no command.
    if (items.empty()) return VM5_ERROR_BLOCK_NOT_FOUND;
    ItemSet removed(items);
    // Taking the items out keeps them alive, so their handles can still be used for the command
    // below.
    if (const uint32_t error = removed.takeOut()) return error;
    push(items.front(), kind, VM5_getTid(items.front(), nullptr), {{}, {}, std::move(removed)});
    return VM5_ERROR_NONE;
}

uint32_t Undo::deleteItem(ItemHandle item) {
    const Call call(*this);
    // While recording, this does the same as `detachItem` except for the kind of step, because a
    // destroyed item could not come back.
    return call.isRecorded ? removeItems(UndoStepKind::DeleteItem, {item}) : VM5_deleteItem(item);
}

uint32_t Undo::detachItem(ItemHandle item) {
    const Call call(*this);
    return call.isRecorded ? removeItems(UndoStepKind::DetachItem, {item}) : VM5_detachItem(item);
}

uint32_t Undo::deleteItems(ItemHandle item, uint16_t tid) {
    const Call call(*this);
    if (!call.isRecorded) return VM5_deleteItems(item, tid);
    return removeItems(UndoStepKind::DeleteItems, childrenFrom(item, tid, 0));
}

uint32_t Undo::removeReference(ItemHandle item, uint16_t number) {
    const Call call(*this);
    if (!call.isRecorded) return VM5_removeReference(item, number);
    // Takes out all references with this number. If there are none, `removeItems` returns its
    // error.
    return removeItems(UndoStepKind::RemoveReference, referencesOf(item, number));
}

ItemHandle Undo::createReference(ItemHandle item, uint16_t number, uint16_t keyVid, ItemHandle target) {
    const Call call(*this);
    if (!call.isRecorded) return VM5_createReference(item, number, keyVid, target);
    // Checked before the former reference is touched, so a target without the key changes nothing.
    if (!VM5_valueHandle(target, keyVid)) return nullptr;
    // Takes the former reference out first, as the store would destroy it.
    ItemSet replaced(referencesOf(item, number));
    if (replaced.takeOut()) return nullptr;
    const bool isLost = VM5_isItemDetached(target); // the target was below the former reference
    const ItemHandle reference = isLost ? nullptr : VM5_createReference(item, number, keyVid, target);
    // Old and new reference share one command, so that a single undo swaps them. If creation
    // failed, the former reference goes back and nothing is recorded.
    if (reference)
        push(item, UndoStepKind::CreateReference, 0, {{}, ItemSet({reference}), std::move(replaced)});
    else
        replaced.putBack();
    return reference;
}

// ---- Items that change their place

uint32_t Undo::moveItem(ItemHandle item, uint32_t index) {
    const Call call(*this);
    int32_t from = -1;
    // The index must be read before the move, which overwrites it.
    VM5_getTid(item, &from);
    const uint32_t error = VM5_moveItem(item, index);
    const auto to = static_cast<int32_t>(index);
    // Moving an item to the index that it already has leaves no step.
    if (call.isRecorded && !error && from != to)
        push(std::make_unique<UndoCmdMoveItem>(*this, item, from, to));
    return error;
}

uint32_t Undo::changeTid(ItemHandle item, uint16_t tid) {
    const Call call(*this);
    // The place and the former TID must be read first, as the change puts the item among the
    // children of another TID.
    const ItemPlace place(item);
    const uint16_t tidBefore = VM5_getTid(item, nullptr);
    const uint32_t error = VM5_changeTid(item, tid);
    if (call.isRecorded && !error && tid != tidBefore)
        push(std::make_unique<UndoCmdChangeTid>(*this, tidBefore, place));
    return error;
}

} // namespace Velmora5
