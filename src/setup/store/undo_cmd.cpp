/*
 * Undoes and redoes recorded changes by swapping the state in the tree with the state that a
 * command keeps, so one exchange() serves both directions. A command is created after its change
 * was made, in the done state. replay() runs exchange() between the begin and end calls to the
 * listeners, then lets notify() report the outcome from the state just reached. Item sets leave
 * the tree from the last item and return from the first, which keeps their saved indexes valid.
 */
#include "setup/store/undo_cmd.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/store/velmora_error.h"

namespace Velmora5 {

namespace {

struct StepName {
    const char* text;
    const char* argument; // the text for the step's number
};

// In the order of UndoStepKind.
constexpr StepName stepNames[] = {
    {"Set Value (%0)", "VID: %0"},    {"Delete Value (%0)", "VID: %0"}, {"Insert String", ""},
    {"Insert Data (%0 bytes)", "%0"}, {"Copy Multiple Values", ""},     {"Insert Items (%0)", "TID: %0"},
    {"Copy Item (%0)", "TID: %0"},    {"Copy Item Contents", ""},       {"Create Reference", ""},
    {"REmove Reference", ""},         {"Delete Item (%0)", "TID: %0"},  {"Detach Item (%0)", "TID: %0"},
    {"Restore Item (%0)", "TID: %0"}, {"Delete Items (%0)", "TID: %0"},
};
constexpr StepName singleCopyName = {"Copy Value (%0)", "VID: %0"};

quor::String describe(const StepName& name, uint32_t number) {
    return quor::translate(name.text).arg(quor::String(name.argument).arg(number));
}

} // namespace

// ---- All commands

void UndoCmd::replay(void (UndoListener::*begin)(), void (UndoListener::*end)()) {
    // session() dereferences the owner, so this check has to come first.
    if (!owner) throw quor::ObjectExpiredException();
    // Keeps the replayed changes from being recorded as new steps. It lasts until the function
    // ends, so changes that listeners make to this session in their callbacks aren't recorded
    // either.
    const ScopedUndoDisable direct(session().handle());
    owner->listeners.call(begin);
    exchange();
    owner->listeners.call(end);
    owner->listeners.call([&](UndoListener& listener) { notify(listener); });
}

// ---- Items outside and inside of the tree

ItemPlace::ItemPlace(ItemHandle item) : item(item) {
    VM5_getTid(item, &index);
    const GroupHandle group = VM5_itemParentGroup(item);
    // The position of a group matters only if its sole item leaves. Otherwise groupIndex stays -1,
    // and restore() doesn't move the group.
    if (group && VM5_groupItemCount(group) == 1) groupIndex = VM5_groupIndex(group);
}

void ItemPlace::restore() const {
    VM5_moveItem(item, static_cast<uint32_t>(index));
    if (groupIndex >= 0) VM5_moveGroupIndex(VM5_itemParentGroup(item), static_cast<uint32_t>(groupIndex));
}

// Compares each item with the last range only, which relies on the places being in the order of
// their group. Indexes 2, 3 and 5 of one group become the ranges 2 to 3 and 5 to 5.
std::vector<ItemRange> ItemSet::ranges() const {
    std::vector<ItemRange> all;
    for (const ItemPlace& place : places) {
        const GroupHandle group = VM5_itemParentGroup(place.item);
        int32_t index = 0;
        VM5_getTid(place.item, &index);
        if (!all.empty() && all.back().group == group && all.back().last + 1 == index)
            all.back().last = index;
        else
            all.push_back({group, index, index});
    }
    return all;
}

// Reads each place again just before detaching, as indexes may have changed since the last time.
// If items 0 and 1 are the whole group, item 1 leaves first without a group index, then item 0 is
// alone and keeps it. putBack() restores item 0 first, and the group with it.
uint32_t ItemSet::takeOut() {
    const auto isOutside = [](const ItemPlace& place) { return VM5_isItemDetached(place.item); };
    if (std::ranges::any_of(places, isOutside))
        throw quor::InternalException("UndoCmdDeleteItem: expected non-detached item.");
    // Starts with the last item, as a removal changes the indexes of the items after it.
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
        *place = ItemPlace(place->item);
        const uint32_t error = VM5_detachItem(place->item);
        if (!error) continue;
        // base() points to the element after the failed one, so this loop covers just the items
        // that were already detached.
        for (auto taken = place.base(); taken != places.end(); ++taken) {
            VM5_restoreItem(taken->item);
            taken->restore();
        }
        return error;
    }
    return VM5_ERROR_NONE;
}

uint32_t ItemSet::putBack() {
    const auto isInside = [](const ItemPlace& place) { return !VM5_isItemDetached(place.item); };
    if (std::ranges::any_of(places, isInside))
        throw quor::InternalException("UndoCmdDeleteItem: expected detached item.");
    // Goes forward, so that the items before a saved index are back when it is used. After an
    // error, the places stay unchanged for another try.
    for (auto place = places.begin(); place != places.end(); ++place) {
        const uint32_t error = VM5_restoreItem(place->item);
        if (!error) {
            place->restore();
            continue;
        }
        while (place != places.begin()) VM5_detachItem((--place)->item);
        return error;
    }
    return VM5_ERROR_NONE;
}

void ItemSet::destroy() {
    for (; !places.empty(); places.pop_back()) VM5_deleteItem(places.back().item);
}

// ---- Values and items

UndoCmdContents::UndoCmdContents(Undo& owner, ItemHandle item, UndoStepKind kind, uint32_t number,
                                 UndoChanges changes)
    : UndoCmd(owner), item(item), kind(kind), number(number), changes(std::move(changes)) {}

UndoCmdContents::~UndoCmdContents() {
    // Destroys the items that an undone command had inserted. A restored item existed before, so it stays.
    if (isDone || !recorder() || kind == UndoStepKind::RestoreItem) return;
    const ScopedUndoDisable direct(session().handle());
    changes.inserted.destroy();
}

// The later command takes over the earlier one's old value. If 1 is overwritten with 2 and then 3,
// the second command keeps 1 instead of 2, and one undo returns to 1. A deletion absorbs an
// earlier SetValue, but is never absorbed itself.
bool UndoCmdContents::mergeWith(quor::Command& earlier) {
    const bool isText = kind == UndoStepKind::SetText;
    if (!isText && kind != UndoStepKind::SetValue && kind != UndoStepKind::DeleteValue) return false;
    auto* const write = dynamic_cast<UndoCmdContents*>(&earlier);
    const UndoStepKind mergeable = isText ? UndoStepKind::SetText : UndoStepKind::SetValue;
    if (!write || write->kind != mergeable || write->recorder() != recorder() || write->item != item ||
        write->number != number)
        return false;
    changes.values = std::move(write->changes.values);
    return true;
}

quor::String UndoCmdContents::getName() const {
    if (kind == UndoStepKind::CopyValues && changes.values.size() == 1)
        return describe(singleCopyName, changes.values.front().vid());
    return describe(stepNames[static_cast<size_t>(kind)], number);
}

void UndoCmdContents::exchange() {
    ItemSet& leaving = isDone ? changes.inserted : changes.removed;
    ItemSet& returning = isDone ? changes.removed : changes.inserted;
    if (leaving.takeOut()) throw VelmoraError(session());
    if (returning.putBack()) {
        // Built before putBack(), whose calls to the store could replace the session's last error.
        const VelmoraError error(session());
        leaving.putBack();
        throw error;
    }
    KeptValue::exchange(item, {changes.values.data(), changes.values.size()});
    isDone = !isDone;
}

void UndoCmdContents::notify(UndoListener& listener) const {
    for (const KeptValue& value : changes.values) listener.valueChanged(item, value.vid());
    // exchange() has already flipped isDone, so after an undo the inserted items are the ones that
    // are gone.
    const ItemSet& gone = isDone ? changes.removed : changes.inserted;
    const ItemSet& present = isDone ? changes.inserted : changes.removed;
    for (const ItemRange& range : gone.ranges()) listener.itemsRemoved(range);
    for (const ItemRange& range : present.ranges()) listener.itemsInserted(range);
}

// ---- Moved items

UndoCmdMoveItem::UndoCmdMoveItem(Undo& owner, ItemHandle item, int32_t from, int32_t to)
    : UndoCmd(owner), item(item), from(from), to(to) {}

quor::String UndoCmdMoveItem::getName() const {
    const uint16_t tid = VM5_getTid(item, nullptr);
    return quor::translate("Move Item (%0) from %1 to %2")
        .arg(quor::String("TID: %0").arg(tid))
        .arg(from)
        .arg(to);
}

void UndoCmdMoveItem::exchange() {
    if (VM5_moveItem(item, static_cast<uint32_t>(isMoved ? from : to))) throw VelmoraError(session());
    isMoved = !isMoved;
}

// Passes the index that the item came from: for a move from 4 to 1, redo reports 4 and undo
// reports 1.
void UndoCmdMoveItem::notify(UndoListener& listener) const {
    listener.itemMoved(item, isMoved ? from : to);
}

// ---- Items of another TID

UndoCmdChangeTid::UndoCmdChangeTid(Undo& owner, uint16_t tidBefore, ItemPlace placeBefore)
    : UndoCmd(owner),
      newTid(VM5_getTid(placeBefore.item, nullptr)),
      otherTid(tidBefore),
      otherPlace(placeBefore) {}

quor::String UndoCmdChangeTid::getName() const {
    return describe({"Change TID to (%0)", "TID: %0"}, newTid);
}

// The present place and TID are read before the change, as they become the kept state for the
// opposite direction. Afterwards otherTid is the TID that the item just lost, which notify()
// passes on.
void UndoCmdChangeTid::exchange() {
    const ItemHandle item = otherPlace.item;
    const ItemPlace place(item);
    const uint16_t tid = VM5_getTid(item, nullptr);
    if (VM5_changeTid(item, otherTid)) throw VelmoraError(session());
    otherPlace.restore();
    otherPlace = place;
    otherTid = tid;
}

void UndoCmdChangeTid::notify(UndoListener& listener) const {
    listener.tidChanged(otherPlace.item, otherTid);
}

} // namespace Velmora5
