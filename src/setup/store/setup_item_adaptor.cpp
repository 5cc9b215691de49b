/*
 * Gives one interface to an item, whether it is reached through a store handle or through a node
 * object. Changes go to the node if there is one, and otherwise to the store's functions with the
 * handle. Reads that need no node use the handle from storeItem. An adaptor with neither stands
 * for no item, and searches return it when they find nothing. Functions such as setReferenceByText
 * are built on these calls and so serve both cases.
 */
#include "setup/store/setup_item_adaptor.h"

#include <stdexcept>

#include "framework/base/exception.h"
#include "framework/base/narrow_cast.h"
#include "setup/store/ids.h"
#include "setup/store/reference_labels.h"

using Velmora5::ItemHandle;

bool SetupItemAdaptor::setValue(uint16_t vid, std::span<const char> bytes) {
    if (node) return node->setValue(vid, bytes);
    return Velmora5::writeBytes(item, vid, bytes.data(), static_cast<uint32_t>(bytes.size()));
}

bool SetupItemAdaptor::deleteValue(uint16_t vid) {
    if (node) return node->deleteValue(vid);
    // A missing item gives false without a call to the store.
    return item && VM5_deleteValue(item, vid) == VM5_ERROR_NONE;
}

bool SetupItemAdaptor::setUtf8(uint16_t vid, const std::string& text) {
    return node ? node->setUtf8(vid, text) : Velmora5::setUtf8(item, vid, text);
}

bool SetupItemAdaptor::setRawString(uint16_t vid, const std::string& text) {
    return node ? node->setRawString(vid, text) : Velmora5::setRawString(item, vid, text);
}

bool SetupItemAdaptor::insertData(std::span<const char> bytes) {
    return node ? node->insertData(bytes) : Velmora5::insertData(item, bytes);
}

bool SetupItemAdaptor::insertFile(const quor::String& name) {
    if (!storeItem()) return false;
    if (node) throw std::runtime_error("notimpl");
    return Velmora5::insertFile(item, name);
}

uint16_t SetupItemAdaptor::getTid() const {
    return VM5_getTid(storeItem(), nullptr);
}

SetupItemAdaptor SetupItemAdaptor::getParent() const {
    if (node) return node->parentNode();
    return item ? VM5_getParent(item) : nullptr;
}

uint16_t SetupItemAdaptor::itemCount(uint16_t tid) const {
    return storeItem() ? VM5_getItemCount(storeItem(), tid) : 0;
}

SetupItemAdaptor SetupItemAdaptor::getItem(uint16_t tid, uint32_t index) const {
    if (node) return node->childNode(tid, index);
    return Velmora5::getItemAt(item, tid, index);
}

SetupItemAdaptor::ChildRange SetupItemAdaptor::childRange(uint16_t tid) const {
    return ChildRange(*this, tid);
}

SetupItemAdaptor SetupItemAdaptor::appendItem(uint16_t tid) {
    if (node) return node->appendNode(tid);
    return Velmora5::appendItem(item, tid);
}

void SetupItemAdaptor::setItemCount(uint16_t tid, size_t count) {
    const auto wanted = quor::narrow_cast<uint16_t>(count);
    uint16_t present = itemCount(tid);
    // Removes from the end, so that the indices of the remaining items don't change. Going from 5
    // items to 3 removes index 4 and then 3.
    for (; present > wanted; --present) getItem(tid, present - 1).remove();
    // Also stops when an item can't be appended, so there may be fewer items than wanted
    // afterwards.
    for (; present < wanted && appendItem(tid); ++present) {
    }
}

// Leaves this adaptor empty, as the item it stood for is gone. Copies of the adaptor aren't
// cleared.
void SetupItemAdaptor::remove() {
    if (node) node->remove();
    if (item) VM5_deleteItem(item);
    *this = SetupItemAdaptor();
}

SetupItemAdaptor SetupItemAdaptor::getReference(uint16_t number) const {
    if (node) return node->referencedNode(number);
    return item ? VM5_getReference(item, number) : nullptr;
}

void SetupItemAdaptor::createReference(uint16_t number, uint16_t keyVid, const ValueInterface& target) {
    if (node) return node->createReference(number, keyVid, target);
    // A missing item or target ends in the same exception as a refusal by the store.
    if (!item || !target.storeItem() || !VM5_createReference(item, number, keyVid, target.storeItem()))
        throw quor::Exception("Could not create reference");
}

void SetupItemAdaptor::removeReference(uint16_t number) {
    if (node) return node->removeReference(number);
    if (item) VM5_removeReference(item, number);
}

SetupItemAdaptor SetupItemAdaptor::findReferenceItem(uint16_t number) const {
    // The number in VID_RID tells references apart, and the first match wins.
    for (const SetupItemAdaptor reference : childRange(TID_REFERENCE))
        if (reference.getValueOr<uint16_t>(VID_RID, 0) == number) return reference;
    return {};
}

// Makes a reference find its target by type and key text, and reuses the reference with this
// number if there is one. The target isn't looked up here, so it needn't exist yet.
void SetupItemAdaptor::setReferenceByText(uint16_t number, uint16_t tid, uint16_t keyVid,
                                          const quor::String& key) {
    SetupItemAdaptor reference = findReferenceItem(number);
    if (!reference) {
        reference = appendItem(TID_REFERENCE);
        reference.insertValueT<uint16_t>(VID_RID, number);
    }
    // Must be decided before the type and key are overwritten below. A missing type or key counts
    // as different, which covers a new reference.
    const bool isSame = reference.getValueTP<uint16_t>(VID_REF) == tid && reference.findString(keyVid) == key;
    // The labels are saved here because the loop below deletes them with the other values. If the
    // type or key changes, only the units of the limits come back.
    ReferenceLabels labels = ReferenceLabels::of(reference);
    if (!isSame) labels.forgetChannel();
    reference.changeValueT<uint16_t>(VID_REF, tid);
    // Deletes other keys, by which the reference would still find its former target. The key must come first.
    for (const uint16_t vid : reference.getValueList())
        if (vid != VID_RID && vid != VID_REF && vid != keyVid) reference.deleteValue(vid);
    reference.changeString(keyVid, key);
    // The labels follow the key, as it has to stay ahead of them.
    labels.writeTo(reference);
}

SetupItemAdaptor SetupItemAdaptor::findChild(uint16_t tid, const std::string& name) const {
    if (!storeItem()) return {};
    // The store's search returns a plain handle, which childAdaptor turns into a node's child
    // where needed.
    return childAdaptor(VM5_findShallowUtf8(storeItem(), tid, VID_NAME, name.c_str()));
}

SetupItemAdaptor SetupItemAdaptor::findGauge(const std::string& name) const {
    return findChild(TID_GAUGE, name);
}

SetupItemAdaptor SetupItemAdaptor::getGroupItem(uint32_t index) const {
    return getItem(TID_GROUP, index);
}

SetupItemAdaptor SetupItemAdaptor::findFontGroup(const quor::String& font, uint32_t index) const {
    // The first gauge with this font decides, even if it has no group at the index.
    for (const SetupItemAdaptor gauge : childRange(TID_GAUGE))
        if (gauge.getString(VID_FONT) == font) return gauge.getGroupItem(index);
    return {};
}

// Wraps a handle that the store returned for an item directly below this one. With a node the
// handle isn't enough, so its TID and index are used to ask the node for the same child: index 2
// among the items of its type becomes childNode(tid, 2). A null handle gives an empty adaptor.
SetupItemAdaptor SetupItemAdaptor::childAdaptor(ItemHandle child) const {
    if (!node || !child) return child;
    int32_t index = 0;
    const uint16_t tid = VM5_getTid(child, &index);
    return node->childNode(tid, static_cast<uint32_t>(index));
}

SetupItemAdaptor SetupItemAdaptor::ChildRange::next() {
    // Going through childAdaptor lets a range below a node yield nodes too.
    return parent.childAdaptor(items.next());
}

SetupItemAdaptor::ChildRange SetupItemAdaptor::ChildRange::begin() const {
    // The copy keeps the parent, which the store's iterator doesn't hold, and only the iterator is
    // replaced.
    ChildRange first = *this;
    first.items = items.begin();
    return first;
}
