/*
 * Changes the tree of items while keeping the lists, the session's index, the cached hashes and
 * the body lengths in step. Changes of values run through `beginChange` and `endChange`, changes
 * of children through `Group::append` and `Group::take`; both paths lead to `treeChanged` and
 * `bodyGrew`, which climb towards the root. Whatever can be refused is checked first, and steps
 * that may throw come early, so that a failure leaves the tree as it was. The index is told that
 * something leaves before the change, and that it arrives after it.
 */
#include "store/item.h"

#include <algorithm>
#include <utility>

#include "store/references.h"
#include "store/tree_session.h"

namespace Velmora5 {

namespace {

// The element must be in the list. In [a, b, c], the reverse iterator at b has c as its `base()`,
// so `std::next` is needed to erase b itself.
template <typename Element>
void removeFrom(std::vector<Element*>& list, const Element* element) noexcept {
    // Searches from the end, as the element that is removed was mostly added last.
    const auto found = std::find(list.rbegin(), list.rend(), element);
    list.erase(std::next(found).base());
}

} // namespace

struct Item::Release {
    void operator()(Item* item) const noexcept { item->owner.items.release(*item); }
};

Item::Item(TreeSession& session) : owner(session) {}

// Releasing the groups releases their items in turn, so everything below goes too, including what
// is detached.
Item::~Item() {
    if (isBookmarked) owner.forgetBookmarksOf(*this);
    for (Value* value : ownValues) owner.values.release(*value);
    for (Group* group : attachedGroups) owner.groups.release(*group);
    for (Group* group : detachedGroups) owner.groups.release(*group);
}

Item* Item::parent() const {
    return holder ? &holder->parent() : nullptr;
}

uint16_t Item::tid() const {
    return holder ? holder->tid() : 0;
}

int32_t Item::position() const {
    if (detachedPosition >= 0) return detachedPosition;
    return holder ? holder->positionOf(*this) : 0;
}

// Climbs to the first item that is detached or has no group. Only the root passes the test at the
// end, so a loose copy that was never attached counts as detached too.
bool Item::isDetached() const {
    const Item* item = this;
    while (item->detachedPosition < 0 && item->holder) item = item->parent();
    return item != &owner.root();
}

Group* Item::findGroup(uint16_t tid) const {
    return groupsByTid.find(attachedGroups, &Group::tid, tid);
}

Value* Item::findValue(uint16_t vid) const {
    return valuesByVid.find(ownValues, &Value::vid, vid);
}

// ---- Groups

uint32_t Item::roomFor(uint16_t tid) const {
    const Group* group = findGroup(tid);
    // Detached items don't count. With 3 attached items, there is room for 65535 - 3 = 65532 more.
    return Group::mostItems - (group ? static_cast<uint32_t>(group->items().size()) : 0);
}

// Takes the attached group of the TID, else brings back the detached one with its detached items,
// else makes a new one. So a parent has at most one group for each TID, attached or detached.
Group& Item::groupFor(uint16_t tid) {
    if (Group* group = findGroup(tid)) return *group;
    const auto kept = std::find_if(detachedGroups.begin(), detachedGroups.end(),
                                   [&](const Group* group) { return group->tid() == tid; });
    Group& group = kept == detachedGroups.end() ? owner.groups.make(*this, tid) : **kept;
    attachedGroups.push_back(&group);
    groupsByTid.appended(attachedGroups, &Group::tid);
    // Erased only now, as `push_back` may throw and the group would then be in neither list.
    if (kept != detachedGroups.end()) detachedGroups.erase(kept);
    bodyGrew(4);
    group.itemsChanged();
    return group;
}

void Item::detachGroup(Group& group) {
    detachedGroups.push_back(&group);
    removeFrom(attachedGroups, &group);
    groupsByTid.removed(group.tid());
    // The 4 bytes are those that `groupFor` added. Negated as 64 bits, they wrap around to the
    // number that subtracts 4 in `bodyGrew`.
    bodyGrew(-uint64_t{4});
    treeChanged();
}

// The items are still attached and never pass through `take`, so their lengths are subtracted
// here. Items with bodies of 10 and 20 bytes make this item 14 + 24 + 4 = 42 bytes shorter.
void Item::destroyGroup(Group& group) noexcept {
    for (const Item* item : group.items()) bodyGrew(-(4 + item->lengthInFile));
    bodyGrew(-uint64_t{4});
    removeFrom(attachedGroups, &group);
    groupsByTid.removed(group.tid());
    treeChanged();
    owner.groups.release(group);
}

// ---- Children

uint32_t Item::appendItems(uint16_t tid, uint32_t count) {
    if (!isTid(tid)) return VM5_ERROR_INVALID_PARAMETER;
    // Checked before `groupFor`, so that a refusal doesn't leave an empty group behind.
    if (count > roomFor(tid)) return VM5_ERROR_INVALID_COUNT;
    Group& group = groupFor(tid);
    for (uint32_t made = 0; made < count; ++made) attach(group, LooseItem(&owner.items.make(owner)));
    return VM5_ERROR_NONE;
}

void Item::attach(Group& group, LooseItem item) {
    // The `LooseItem` gives up its item only after the append, so the item is still released if
    // the append throws.
    group.append(*item);
    Item& attached = *item.release();
    // Items attached to a loose copy aren't announced. Only the topmost item of a copy is, once it
    // hangs below the root.
    if (!attached.isDetached()) owner.index.itemArrived(attached);
}

// Copies only attached groups and items. Each child is complete before it is attached, so `append`
// adds its full length.
Item::LooseItem Item::makeCopy(const Item& source) const {
    LooseItem copy(&owner.items.make(owner));
    for (const Value* value : source.ownValues)
        copy->changeValue(value->vid(), [&](Value& own) { own.copy(*value); });
    for (const Group* group : source.attachedGroups) {
        Group& own = copy->groupFor(group->tid());
        for (const Item* item : group->items()) copy->attach(own, makeCopy(*item));
    }
    return copy;
}

Outcome<Item*> Item::appendCopy(const Item& source) {
    if (roomFor(source.tid()) == 0) return {VM5_ERROR_INVALID_COUNT};
    // The copy is finished before `groupFor` touches this item, so a FileError changes nothing,
    // and the new child can't become part of its own source.
    LooseItem copy = makeCopy(source);
    Item* const appended = copy.get();
    attach(groupFor(source.tid()), std::move(copy));
    return {VM5_ERROR_NONE, appended};
}

uint32_t Item::copyContents(const Item& source) {
    // All copies are made before the first is attached, as this item may lie within the source.
    std::vector<std::pair<uint16_t, std::vector<LooseItem>>> copies;
    for (const Group* group : source.attachedGroups) {
        // Tested for all groups before the first change. On a refusal, the copies made so far are
        // released with `copies`.
        if (group->items().size() > roomFor(group->tid())) return VM5_ERROR_INVALID_COUNT;
        std::vector<LooseItem>& made = copies.emplace_back(group->tid(), std::vector<LooseItem>()).second;
        for (const Item* item : group->items()) made.push_back(makeCopy(*item));
    }
    for (const Value* value : source.ownValues)
        changeValue(value->vid(), [&](Value& own) { own.copy(*value); });
    for (auto& [tid, made] : copies) {
        Group& group = groupFor(tid);
        for (LooseItem& copy : made) attach(group, std::move(copy));
    }
    return VM5_ERROR_NONE;
}

uint32_t Item::checkMove(uint32_t index) const {
    if (!holder) return VM5_ERROR_TYPE_NOT_FOUND;
    return index < holder->items().size() ? VM5_ERROR_NONE : VM5_ERROR_INVALID_COUNT;
}

uint32_t Item::move(uint32_t index) {
    if (const uint32_t refusal = checkMove(index)) return refusal;
    // A detached item isn't in the attached list, so `moveItem` would get -1 as its position.
    if (detachedPosition >= 0) return VM5_ERROR_INVALID_PARAMETER;
    holder->moveItem(*this, index);
    return VM5_ERROR_NONE;
}

uint32_t Item::changeTid(uint16_t tid) {
    if (tid == this->tid()) return VM5_ERROR_NONE;
    if (!holder) return VM5_ERROR_TYPE_NOT_FOUND;
    if (!isTid(tid) || detachedPosition >= 0) return VM5_ERROR_INVALID_PARAMETER;
    Group& before = *holder;
    Item& parent = before.parent();
    if (parent.roomFor(tid) == 0) return VM5_ERROR_INVALID_COUNT;
    Group& after = parent.groupFor(tid);
    // Comes before `take` and `append`, while `tid()` still gives the old TID.
    owner.index.itemLeaving(*this);
    before.take(*this);
    after.append(*this);
    // The empty group isn't destroyed but kept as detached, and `groupFor` can bring it back.
    if (before.items().empty()) parent.detachGroup(before);
    if (!isDetached()) owner.index.itemArrived(*this);
    return VM5_ERROR_NONE;
}

// A detached item is destroyed at once; its length and hash no longer count above, so nothing
// needs correcting there. An attached item is either detached or destroyed, as the session
// demands. `group` and `parent` are fetched first because this item is gone after its release.
uint32_t Item::remove() {
    if (!holder) return VM5_ERROR_TYPE_NOT_FOUND;
    Group& group = *holder;
    Item& parent = group.parent();
    if (detachedPosition >= 0) {
        removeFrom(group.detached, this);
        owner.items.release(*this);
        return VM5_ERROR_NONE;
    }
    if (!owner.destroysItems) return detach();
    owner.index.itemLeaving(*this);
    group.take(*this);
    owner.items.release(*this);
    if (!group.items().empty()) return VM5_ERROR_NONE;
    // Detached items still point to their group, so it may only be destroyed when it has none.
    if (group.detachedItems().empty())
        parent.destroyGroup(group);
    else
        parent.detachGroup(group);
    return VM5_ERROR_NONE;
}

uint32_t Item::removeItems(uint16_t tid) {
    Group* group = findGroup(tid);
    if (!group) return VM5_ERROR_TYPE_NOT_FOUND;
    // Destroying the group would also destroy its detached items, so if there are some, the
    // attached ones are detached instead. Going from the end keeps the former indexes right: of
    // three items, the last gets 2, then 1, then 0.
    if (!owner.destroysItems || !group->detachedItems().empty()) {
        while (!group->items().empty())
            if (const uint32_t failure = group->items().back()->detach()) return failure;
        return VM5_ERROR_NONE;
    }
    // `destroyGroup` doesn't tell the index, so each item is reported while it still exists.
    for (Item* item : group->items()) owner.index.itemLeaving(*item);
    destroyGroup(*group);
    return VM5_ERROR_NONE;
}

uint32_t Item::detach() {
    if (!holder || isDetached()) return VM5_ERROR_INVALID_PARAMETER;
    Item& parent = holder->parent();
    // Makes room for the group that becomes empty, so that `detachGroup` can't fail for lack of
    // memory after the item has been taken out.
    if (holder->items().size() == 1) parent.detachedGroups.reserve(parent.detachedGroups.size() + 1);
    // Must be read before `take`, after which the item has no index in the group.
    const int32_t position = this->position();
    holder->detached.push_back(this);
    owner.index.itemLeaving(*this);
    holder->take(*this);
    detachedPosition = position;
    if (holder->items().empty()) parent.detachGroup(*holder);
    return VM5_ERROR_NONE;
}

uint32_t Item::restore() {
    if (!holder || detachedPosition < 0) return VM5_ERROR_INVALID_PARAMETER;
    if (holder->items().size() >= Group::mostItems) return VM5_ERROR_INVALID_COUNT;
    // The parent has only one group for this TID, so this call brings `holder` itself back if it
    // was detached.
    holder->parent().groupFor(holder->tid());
    holder->append(*this);
    removeFrom(holder->detached, this);
    // `append` has reset `detachedPosition`, so this is true only if an item above is detached.
    if (!isDetached()) owner.index.itemArrived(*this);
    return VM5_ERROR_NONE;
}

// ---- Values

Item::Change Item::beginChange(uint16_t vid) {
    const uint64_t length = valueLengthInFile(vid);
    if (Value* value = findValue(vid)) {
        owner.index.valueLeaving(*value);
        return {*value, false, length};
    }
    // The place in the list is made first, so a new value can't be left without an owner if the
    // list fails to grow.
    ownValues.push_back(nullptr);
    try {
        ownValues.back() = &owner.values.make(*this, vid);
    } catch (...) {
        ownValues.pop_back();
        throw;
    }
    valuesByVid.appended(ownValues, &Value::vid);
    return {*ownValues.back(), true, length};
}

void Item::abandonChange(const Change& change) {
    if (change.isNew) {
        // The new value must still be the last one, so `write` may not add other values to this
        // item.
        ownValues.pop_back();
        valuesByVid.removed(change.value.vid());
        owner.values.release(change.value);
    } else {
        owner.index.valueArrived(change.value);
    }
}

void Item::endChange(const Change& change) {
    // Cleared before the index is told, so that no hash of the old content is used. If 4 stored
    // bytes became 10, the length goes from 2 + 4 to 2 + 10, and the body grows by 6.
    change.value.hash = 0;
    valuesChanged(change.lengthBefore, valueLengthInFile(change.value.vid()));
    owner.index.valueArrived(change.value);
}

uint32_t Item::removeValue(uint16_t vid) {
    Value* value = findValue(vid);
    if (!value) return VM5_ERROR_VALUE_NOT_FOUND;
    const uint64_t before = valueLengthInFile(vid);
    owner.index.valueLeaving(*value);
    removeFrom(ownValues, value);
    valuesByVid.removed(vid);
    owner.values.release(*value);
    // The length afterwards isn't always 0: without its VID_DATA_SIZE, an item with data still
    // counts one, as saving adds it.
    valuesChanged(before, valueLengthInFile(vid));
    return VM5_ERROR_NONE;
}

void Item::loadValues() {
    for (Value* value : ownValues) value->load();
    for (const auto* groups : {&attachedGroups, &detachedGroups})
        for (const Group* group : *groups)
            for (const auto* items : {&group->items(), &group->detachedItems()})
                for (Item* item : *items) item->loadValues();
}

// Walks through attached items without loading their own values. A detached group has no attached
// items, so only its detached ones are visited.
void Item::loadDetachedValues() {
    for (const Group* group : detachedGroups)
        for (Item* item : group->detachedItems()) item->loadValues();
    for (const Group* group : attachedGroups) {
        for (Item* item : group->detachedItems()) item->loadValues();
        for (Item* item : group->items()) item->loadDetachedValues();
    }
}

bool Item::hasDataSizeInFile() const {
    if (findValue(VID_DATA_SIZE)) return true;
    const Value* data = findValue(VID_DATA);
    return data && data->storedLength() > 0;
}

// VID_DATA and VID_DATA_SIZE are measured together, as data that isn't empty brings a size into
// the file even if the item has none. Asking for either gives the same sum, so a change of one
// accounts for both.
uint64_t Item::valueLengthInFile(uint16_t vid) const {
    const auto lengthOf = [](const Value* value) { return value ? 2 + value->storedLength() : 0; };
    if (vid != VID_DATA && vid != VID_DATA_SIZE) return lengthOf(findValue(vid));
    return lengthOf(findValue(VID_DATA)) + (hasDataSizeInFile() ? 2 + storedLength(VID_DATA_SIZE, 0) : 0);
}

// ---- What follows from a change

void Item::valuesChanged(uint64_t lengthBefore, uint64_t lengthAfter) noexcept {
    valuesHash = 0;
    resolved.reset();
    treeChanged();
    bodyGrew(lengthAfter - lengthBefore);
}

void Item::treeChanged() noexcept {
    // Stops at the first item without a hash, as the items above it have none either. The item's
    // group is cleared before that test reaches the parent.
    for (Item* item = this; item && item->treeHash; item = item->parent()) {
        item->treeHash = 0;
        if (item->holder) item->holder->hash = 0;
    }
}

// Adds the difference to the lengths of this item and of all items above it. A negative difference wraps
// around, and gives the right sum.
void Item::bodyGrew(uint64_t difference) noexcept {
    if (difference == 0) return;
    // Stops after a detached item, whose length isn't part of the items above. `append` adds its
    // current length when it is restored.
    for (Item* item = this; item; item = item->detachedPosition < 0 ? item->parent() : nullptr)
        item->lengthInFile += difference;
}

} // namespace Velmora5
