/*
 * Provides the basic operations with which the conversion steps copy and link items between two
 * bare stores. The copying methods pass their result through require, which turns a failure into
 * an exception and also notices a cancelled task. Larger copies are built from the smaller ones:
 * copySettings and copyReference use appendCopy. The free functions follow references in both
 * directions and work without a context.
 */
#include "checks/conversion/conversion_context.h"

#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/velmora_error.h"

// A failure is checked first, so it is reported even if the user has cancelled too. As successful
// copies also come through here, a long conversion can stop between two items.
void ConversionContext::require(bool hasSucceeded) const {
    if (!hasSucceeded) throw VelmoraError(Velmora5::Session(VM5_getItemSession(target.storeItem())));
    progress.throwIfCancelled();
}

SetupItemAdaptor ConversionContext::append(Item parent, uint16_t tid) const {
    const Item item = parent.appendItem(tid);
    require(bool(item));
    return item;
}

SetupItemAdaptor ConversionContext::appendCopy(const Item& original, const Item& parent) const {
    const Item copy = VM5_copyItem(original.storeItem(), parent.storeItem());
    require(bool(copy));
    return copy;
}

void ConversionContext::copyValues(const Item& original, const Item& onto) const {
    require(VM5_copyValues(original.storeItem(), onto.storeItem()) == VM5_ERROR_NONE);
}

void ConversionContext::copySettings(const Item& original, Item onto) const {
    // Name and number are saved before copyValues, which can overwrite them, and are put back
    // afterwards. An item that had no number keeps whatever was copied.
    const quor::String name = onto.getString(VID_NAME);
    const auto number = onto.getValueTP<uint16_t>(VID_IDNUM);
    copyValues(original, onto);
    onto.changeString(VID_NAME, name);
    if (number) onto.changeValueT<uint16_t>(VID_IDNUM, *number);
    // The target's simulation is cleared only if the original has one to replace it.
    if (original.itemCount(TID_SIMULATOR) > 0) onto.setItemCount(TID_SIMULATOR, 0);
    for (const Item simulated : original.childRange(TID_SIMULATOR)) appendCopy(simulated, onto);
}

void ConversionContext::copyOnto(const Item& original, const Item& onto) const {
    // Only child types that occur in the original are cleared. Children of other types stay in the
    // target's item.
    for (const uint16_t tid : Velmora5::getTypeList(original.storeItem())) Item(onto).setItemCount(tid, 0);
    require(VM5_copyContents(original.storeItem(), onto.storeItem()) == VM5_ERROR_NONE);
}

void ConversionContext::copyReference(const Item& original, uint16_t number, Item user,
                                      uint16_t newNumber) const {
    // The old reference goes even if the original has none, so the user then ends up without one.
    user.removeReference(newNumber);
    if (const Item reference = original.findReferenceItem(number))
        appendCopy(reference, user).insertValueT<uint16_t>(VID_RID, newNumber);
}

SetupItemAdaptor relativeOf(const SetupItemAdaptor& channel, uint16_t number) {
    return channel.getItem(TID_XREF, 0).getReference(number);
}

quor::String nameForUsers(const SetupItemAdaptor& channel) {
    const SetupItemAdaptor companion = relativeOf(channel, RID_UNITS_COMPANION);
    return (companion ? companion : channel).getString(VID_NAME);
}

std::vector<SetupItemAdaptor> findReferencesInStore(const SetupItemAdaptor& item) {
    // If the search sets neither variable, null and 0 give an empty list.
    const Velmora5::ItemHandle* references = nullptr;
    int32_t count = 0;
    VM5_findAllReferences(item.storeItem(), &references, &count, nullptr);
    return {references, references + count};
}

std::vector<SetupItemAdaptor> findUsersInStore(const SetupItemAdaptor& item) {
    std::vector<SetupItemAdaptor> users = findReferencesInStore(item);
    // References are children of the item that uses them, so the parent is the user. An item with
    // two references appears twice.
    for (SetupItemAdaptor& user : users) user = user.getParent();
    return users;
}

void renameInStore(SetupItemAdaptor item, const quor::String& name) {
    // References hold the name of their item. They are collected and renamed before the item
    // itself, while they still match its old name.
    for (SetupItemAdaptor& reference : findReferencesInStore(item)) reference.setString(VID_NAME, name);
    item.setString(VID_NAME, name);
}

SetupItemAdaptor findPageOfNumber(const SetupItemAdaptor& contents, uint16_t number) {
    return VM5_findShallow(contents.storeItem(), TID_SCREEN_PAGES, VID_IDNUM, &number);
}
