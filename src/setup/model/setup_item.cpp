/*
 * Represents one store item as a node with child groups, values and references. Values live in the
 * store; writes pass through `change`, which raises an event once the store has accepted them, and
 * changes of the children are left to `SetupGroup`. Items with TID_REFERENCE are also entered in
 * the setup's reference index, which has to follow loading, value changes and removal. After
 * `expire`, the setup, group and handle are null: some queries then give an empty result, while
 * other methods throw quor::ObjectExpiredException.
 */
#include "setup/model/setup_item.h"

#include <algorithm>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/model/reference_index.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_node_event.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "setup/store/item_uuid.h"
#include "setup/store/reference_labels.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/store_items.h"

using quor::RCPtr;
using Velmora5::ItemHandle;

namespace {

ItemHandle requireStoreItemOf(const ValueInterface& item) {
    const ItemHandle handle = item.storeItem();
    if (!handle) throw quor::ObjectExpiredException();
    return handle;
}

} // namespace

SetupItem::SetupItem(Setup& setup, SetupGroup* group, uint16_t tid, ItemHandle handle)
    : SetupNode(setup, tid), group(group), handle(handle) {
    VM5_setClientPtr(handle, this);
}

SetupItem::~SetupItem() = default;

// ---- Creation and removal

void SetupItem::load() {
    if (getTid() == TID_REFERENCE) setup->references().update(*this);
    for (const uint16_t tid : getTypeList()) getGroup(tid);
    for (const RCPtr<SetupGroup>& each : groups) each->load();
}

void SetupItem::expire() {
    // The index entry has to go first, while `setup` is still set. The groups are taken out of the
    // member before they expire, so the item has no children from then on.
    if (getTid() == TID_REFERENCE) setup->references().remove(*this);
    setup = nullptr;
    group = nullptr;
    handle = nullptr;
    for (const RCPtr<SetupGroup>& each : std::exchange(groups, {})) each->expire();
}

ItemHandle SetupItem::requireStoreItem() const {
    return requireStoreItemOf(*this);
}

// ---- Its position

SetupNode* SetupItem::nodeAbove() const {
    return group;
}

RCPtr<SetupItem> SetupItem::getParent() const {
    return group ? group->getParent() : nullptr;
}

RCPtr<SetupGroup> SetupItem::getGroup() const {
    return group;
}

int SetupItem::indexInGroup() const {
    int32_t index = -1;
    if (group) VM5_getTid(handle, &index);
    return index;
}

bool SetupItem::moveTo(uint32_t index) {
    if (!group || index >= group->count()) return false;
    const auto from = static_cast<uint32_t>(indexInGroup());
    if (from == index) return true;
    setup->changeStore().moveCurrentItem(handle, index);
    // The node list follows only if the store really moved the item. This test works because
    // `indexInGroup` reads the position from the store, not from the nodes.
    if (indexInGroup() != static_cast<int>(index)) return false;
    group->mirrorMoved(from, index);
    return true;
}

void SetupItem::remove() {
    // The counted reference keeps the group alive during the removal, which clears this item's own
    // `group` and may lead listeners to drop the group too.
    if (group) RCPtr<SetupGroup>(group)->remove(static_cast<uint32_t>(indexInGroup()));
}

RCPtr<SetupItem> SetupItem::findAncestorOfTid(uint16_t tid) {
    RCPtr<SetupItem> item(this);
    while (item && item->getTid() != tid) item = item->getParent();
    return item;
}

// The search starts at the item itself, so an item counts as its own descendant.
bool SetupItem::isDescendantOf(const SetupItem& other) const {
    const SetupItem* item = this;
    while (item && item != &other) item = item->getParent().get();
    return item;
}

// ---- Its children

std::vector<uint16_t> SetupItem::getTypeList() const {
    return handle ? Velmora5::getTypeList(handle) : std::vector<uint16_t>();
}

// `groups` is sorted by TID, without duplicates. The result is the group's place, or the place
// where a new one must be inserted to keep the order.
std::vector<RCPtr<SetupGroup>>::const_iterator SetupItem::groupPlace(uint16_t tid) const {
    return std::ranges::lower_bound(groups, tid, {}, [](const auto& each) { return each->getTid(); });
}

RCPtr<SetupGroup> SetupItem::groupAt(uint32_t index) const {
    return groups[index];
}

RCPtr<SetupGroup> SetupItem::findGroup(uint16_t tid) const {
    const auto place = groupPlace(tid);
    return place != groups.end() && (*place)->getTid() == tid ? *place : nullptr;
}

RCPtr<SetupGroup> SetupItem::getGroup(uint16_t tid) {
    RCPtr<SetupGroup> found = findGroup(tid);
    if (found) return found;
    // An expired item has no groups, so it gets here and throws. Outside `load`, a new group can
    // start empty, because `load` has already made a group for each TID that the store had.
    requireSetup();
    return *groups.insert(groupPlace(tid), new SetupGroup(*this, tid));
}

uint32_t SetupItem::itemCount(uint16_t tid) const {
    const RCPtr<SetupGroup> children = findGroup(tid);
    return children ? children->count() : 0;
}

RCPtr<SetupItem> SetupItem::itemAt(uint16_t tid, uint32_t index) const {
    const RCPtr<SetupGroup> children = findGroup(tid);
    return children ? children->itemAt(index) : nullptr;
}

RCPtr<SetupItem> SetupItem::appendItem(uint16_t tid) {
    return getGroup(tid)->append();
}

ItemNode::Pointer SetupItem::appendNode(uint16_t tid) {
    return isValid() ? appendItem(tid) : nullptr;
}

RCPtr<SetupItem> SetupItem::insertItem(uint16_t tid, uint32_t index) {
    return getGroup(tid)->insert(index);
}

RCPtr<SetupItem> SetupItem::firstItem(uint16_t tid) {
    return getGroup(tid)->firstOrAppend();
}

void SetupItem::removeItemAt(uint16_t tid, uint32_t index) {
    if (const RCPtr<SetupGroup> children = findGroup(tid)) children->remove(index);
}

void SetupItem::deleteItems(uint16_t tid) {
    if (const RCPtr<SetupGroup> children = findGroup(tid)) children->removeAll();
}

void SetupItem::deleteChildren() {
    for (const uint16_t tid : getTypeList()) deleteItems(tid);
}

void SetupItem::deleteValuesExcept(std::span<const uint16_t> keptVids) {
    for (const uint16_t vid : getValueList())
        if (std::ranges::find(keptVids, vid) == keptVids.end()) deleteValue(vid);
}

void SetupItem::clear() {
    deleteChildren();
    deleteValuesExcept({});
}

void SetupItem::removeLastGroup() {
    if (const RCPtr<SetupGroup> children = findGroup(TID_GROUP)) children->removeLast();
}

RCPtr<SetupItem> SetupItem::findLocalNumber(uint16_t tid, uint16_t vid, const void* number,
                                            uint32_t size) const {
    if (!handle) return nullptr;
    // `VM5_findShallow` gets a bare pointer without a size, so a number of the wrong width has to
    // be caught here.
    if (VM5_vidSize(vid, 0) != size)
        throw quor::InternalException("Invalid value size in SetupItem::findLocal");
    return setup->getItemOfHandle(VM5_findShallow(handle, tid, vid, number));
}

RCPtr<SetupItem> SetupItem::findLocalUtf8(uint16_t tid, uint16_t vid, const std::string& text) const {
    if (!handle) return nullptr;
    return setup->getItemOfHandle(VM5_findShallowUtf8(handle, tid, vid, text.c_str()));
}

RCPtr<SetupItem> SetupItem::findUtf8(uint16_t tid, uint16_t vid, const std::string& text) const {
    if (!handle) return nullptr;
    return setup->getItemOfHandle(VM5_findUtf8(handle, tid, vid, text.c_str()));
}

// ---- Copies

RCPtr<SetupItem> SetupItem::appendCopyOf(const ValueInterface& source) {
    requireStoreItem();
    return getGroup(VM5_getTid(requireStoreItemOf(source), nullptr))->appendCopyOf(source);
}

void SetupItem::copyValuesFrom(const ValueInterface& source) {
    requireStoreItem();
    requireStoreItemOf(source);
    // Values that the source lacks are left in place. For an exact copy, the destination has to be
    // empty or cleared first.
    for (const uint16_t vid : source.getValueList()) {
        if (vid == VID_DATA_SIZE && !source.getBytes(VID_DATA).empty()) continue; // written with the data
        const Velmora5::StoredBytes bytes = source.getBytes(vid);
        if (bytes.empty())
            setUtf8(vid, {}); // setValue without bytes would delete the value
        else
            setValue(vid, {bytes.data(), bytes.size()});
    }
}

void SetupItem::copyFrom(const ValueInterface& source) {
    copyValuesFrom(source);
    // The handle can't be null here, as `copyValuesFrom` has thrown in that case. The copied
    // children are appended behind those that the item already has.
    const ItemHandle from = source.storeItem();
    for (const uint16_t tid : Velmora5::getTypeList(from))
        for (const ItemHandle child : Velmora5::ItemIterator(from, tid))
            appendCopyOf(SetupItemAdaptor(child));
}

void SetupItem::copyInto(ItemHandle destination) const {
    VM5_copyItem(requireStoreItem(), destination);
}

RCPtr<SetupItem> SetupItem::duplicate(const quor::String& name) {
    requireSetup();
    const RCPtr<SetupItem> copy = getGroup()->append();
    copy->copyFrom(*this);
    // An item with a UUID needs a new one, or the copy and the original would share it.
    if (copy->hasValue(VID_UUID_STR)) copy->setUtf8(VID_UUID_STR, newUuidText());
    // `setString` is used instead of `setName`, which would look for references to the copy's
    // present name. That is still the original's name, so references to the original would be
    // renamed.
    copy->setString(VID_NAME, name);
    return copy;
}

// ---- Comparison

bool SetupItem::isValueEqual(uint16_t vid, const ValueInterface& other) const {
    return VM5_isValueEqual(vid, requireStoreItem(), requireStoreItemOf(other));
}

bool SetupItem::areValuesEqual(const ValueInterface& other) const {
    return VM5_areValuesEqual(requireStoreItem(), requireStoreItemOf(other));
}

bool SetupItem::isTreeEqual(const ValueInterface& other) const {
    return Velmora5::areSubtreesEqual(requireStoreItem(), requireStoreItemOf(other));
}

bool SetupItem::isEqual(const ValueInterface& other) const {
    return areValuesEqual(other) && isTreeEqual(other);
}

uint64_t SetupItem::getValueHash(uint16_t vid) const {
    return handle ? VM5_getValueHash(handle, vid) : 0;
}

// ---- References

RCPtr<SetupItem> SetupItem::getReference(uint16_t number) const {
    return handle ? setup->getItemOfHandle(VM5_getReference(handle, number)) : nullptr;
}

// Returns the reference item, not its target, so it also finds a reference whose target is
// missing. If several have the number, the first one counts.
RCPtr<SetupItem> SetupItem::findReferenceItem(uint16_t number) const {
    const RCPtr<SetupGroup> references = findGroup(TID_REFERENCE);
    for (uint32_t index = 0; references && index < references->count(); ++index) {
        RCPtr<SetupItem> reference = references->itemAt(index);
        if (reference->getValueOr<uint16_t>(VID_RID, 0) == number) return reference;
    }
    return nullptr;
}

void SetupItem::setReference(uint16_t number, const RCPtr<SetupItem>& target) {
    if (!target) return removeReference(number);
    const RCPtr<SetupItem> reference = findReferenceItem(number);
    // A reference that already leads to the target by name is kept, which avoids a needless
    // change. One that stores another key, such as a UUID, is rebuilt with the name.
    const bool fits = reference && reference->hasValue(VID_NAME) && getReference(number) == target;
    if (!fits) createReference(number, VID_NAME, *target);
}

void SetupItem::createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target) {
    if (!isValid()) return;
    const Velmora5::StoredBytes key = target.getBytes(keyVid);
    // This test comes before the old reference is removed, so a target without the key leaves it
    // in place.
    if (key.empty()) throw quor::Exception("Could not create reference");
    const uint16_t targetTid = VM5_getTid(target.storeItem(), nullptr);

    const RCPtr<SetupItem> former = findReferenceItem(number);
    // The labels are collected before `removeReference` deletes the item that they come from. If
    // the key's text differs, the new reference names something else, and `forgetChannel` is
    // applied to the labels.
    ReferenceLabels labels = ReferenceLabels::of(former.get());
    if (former && former->getString(keyVid) != target.getString(keyVid)) labels.forgetChannel();

    const SetupUndoScope scope(*setup, {});
    removeReference(number);
    // The item is reported as inserted while it is still empty. The `setValue` call below goes
    // through `change`, which updates the index with the key.
    const RCPtr<SetupItem> reference = appendItem(TID_REFERENCE);
    reference->insertValueT<uint16_t>(VID_RID, number);
    reference->insertValueT<uint16_t>(VID_REF, targetTid);
    reference->setValue(keyVid, {key.data(), key.size()});
    labels.writeTo(reference.get());
}

void SetupItem::removeReference(uint16_t number) {
    // Files may contain several references with the same number.
    const RCPtr<SetupGroup> references = findGroup(TID_REFERENCE);
    // Counting down keeps the remaining indexes valid. With matches at 1 and 2, removing 2 first
    // leaves 1 where it was; counting up would skip the second match.
    for (uint32_t index = references ? references->count() : 0; index-- > 0;)
        if (const RCPtr<SetupItem> reference = references->itemAt(index);
            reference->getValueOr<uint16_t>(VID_RID, 0) == number)
            reference->remove();
}

std::vector<RCPtr<SetupItem>> SetupItem::getReferrers() const {
    return requireSetup().references().findReferencesTo(*this);
}

bool SetupItem::hasReferrer(const std::function<bool(SetupItem&)>& accepts) const {
    return requireSetup().references().hasReferenceTo(*this, accepts);
}

bool SetupItem::isUnreferenced() const {
    return !hasReferrer([](SetupItem&) { return true; });
}

bool SetupItem::removeReferrers() {
    if (!isValid()) return false;
    // The list is complete before the first removal, as each removal takes an entry out of the
    // index.
    const std::vector<RCPtr<SetupItem>> referrers = getReferrers();
    for (const RCPtr<SetupItem>& referrer : referrers) referrer->remove();
    return !referrers.empty();
}

bool SetupItem::removeIfUnreferenced() {
    // A removed item counts as done, so the result tells whether the item is gone, not whether
    // this call removed it.
    if (!isValid()) return true;
    if (!isUnreferenced()) return false;
    remove();
    return true;
}

// ---- Values

void SetupItem::raiseValueChanged() {
    // The index is updated before the event, so listeners that search for references get the new
    // state.
    if (getTid() == TID_REFERENCE) setup->references().update(*this);
    setup->raise({*this, SetupNodeEvent::ValueChanged});
}

template <class Write>
bool SetupItem::change(Write write) {
    // `isValid` is tested first, as `setup` is null after removal. If the store returns false,
    // there is no event.
    if (!isValid() || !write(setup->changeStore())) return false;
    raiseValueChanged();
    return true;
}

bool SetupItem::setValue(uint16_t vid, std::span<const char> bytes) {
    return change([&](VelmoraUndoProxy& store) { return store.setValue(handle, vid, bytes); });
}

bool SetupItem::deleteValue(uint16_t vid) {
    return hasValue(vid) && change([&](VelmoraUndoProxy& store) { return store.deleteValue(handle, vid); });
}

bool SetupItem::setUtf8(uint16_t vid, const std::string& text) {
    return change([&](VelmoraUndoProxy& store) { return store.setUtf8(handle, vid, text); });
}

bool SetupItem::setRawString(uint16_t vid, const std::string& text) {
    return change([&](VelmoraUndoProxy& store) { return store.setRawString(handle, vid, text); });
}

bool SetupItem::insertData(std::span<const char> bytes) {
    return change([&](VelmoraUndoProxy& store) { return store.insertData(handle, bytes); });
}

void SetupItem::setName(const quor::String& name) {
    // The references must be searched before the name changes, as they are found by the old name.
    const std::vector<RCPtr<SetupItem>> referrers = getReferrers();
    setString(VID_NAME, name);
    // References that use another key, such as a UUID, store no name and need no change.
    for (const RCPtr<SetupItem>& referrer : referrers)
        if (referrer->hasValue(VID_NAME)) referrer->setString(VID_NAME, name);
}

bool SetupItem::isPredefined() const {
    return getBool(VID_PREDEFINED, false);
}

quor::String SetupItem::displayName() const {
    const quor::String title =
        isValid() && getTid() == TID_SCREEN_PAGES ? pageDisplayName(*this) : quor::String();
    return title.empty() ? quor::translate("Item") : title;
}

void SetupItem::linkChannel(const quor::GuardedPtr<SetupChannel>& newChannel) {
    // Linking the same channel again is allowed, but while a channel is linked, passing another
    // one or null throws.
    if (channel && !(channel == newChannel))
        throw quor::InternalException("Unexpected SetupItem <=> SetupChannel change of association");
    channel = newChannel;
}
