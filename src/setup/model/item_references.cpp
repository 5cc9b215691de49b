/*
 * Reads, compares, copies and repairs the references of items. A reference is a child item that
 * can exist while its target doesn't, so the code keeps two lookups apart: `findReferenceItem`
 * gives the child, `getReference` the target or null. Functions that compare or copy references
 * need both, or they would lose or overlook broken ones. Cross references work the same way but
 * hang on a separate TID_XREF child, which `removeXref` deletes once it is empty.
 */
#include "setup/model/item_references.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

#include "framework/base/exception.h"
#include "setup/model/setup_group.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;

namespace {

// Bounds `getReferenceNumbers` and `copyReferencesFrom`. The functions that walk the reference
// children directly, such as `removeBrokenReferences`, also handle higher numbers.
constexpr uint16_t lastOrdinaryNumber = 64;

// A child without a number gives 0, which lies outside the ordinary range.
uint16_t numberOf(const SetupItem& reference) {
    return reference.getValueOr<uint16_t>(VID_RID, 0);
}

std::vector<RCPtr<SetupItem>> referencesOf(const SetupItem& item) {
    const RCPtr<SetupGroup> references = item.findGroup(TID_REFERENCE);
    return references ? references->items() : std::vector<RCPtr<SetupItem>>();
}

/// Returns the VID of the value by which a reference finds its target.
std::optional<uint16_t> findKeyVid(const SetupItem& reference) {
    // Takes the first value that is neither the reference's number nor the target's TID. A
    // reference with VID_RID, VID_REF and VID_NAME thus finds its target by name.
    for (const uint16_t vid : reference.getValueList())
        if (vid != VID_RID && vid != VID_REF) return vid;
    return std::nullopt;
}

/// True if both references look for the same target, even if it doesn't exist.
bool isSameReference(const RCPtr<SetupItem>& one, const RCPtr<SetupItem>& other) {
    // Two missing references are the same; a missing and an existing one are not.
    if (!one || !other) return one == other;
    const std::optional<uint16_t> vid = findKeyVid(*one);
    // Compares the kind of key, its bytes and the target's TID. The reference numbers are left
    // out, as the caller passes references of the same number.
    return vid == findKeyVid(*other) && (!vid || one->getBytes(*vid) == other->getBytes(*vid)) &&
           one->getValueOr<uint16_t>(VID_REF, 0) == other->getValueOr<uint16_t>(VID_REF, 0);
}

} // namespace

bool isReferenceBroken(const SetupItem& item, uint16_t number) {
    return item.hasReference(number) && !item.getReference(number);
}

std::vector<uint16_t> getReferenceNumbers(const SetupItem& item) {
    std::vector<uint16_t> numbers;
    for (const RCPtr<SetupItem>& reference : referencesOf(item)) {
        const uint16_t number = numberOf(*reference);
        if (number >= 1 && number <= lastOrdinaryNumber) numbers.push_back(number);
    }
    return numbers;
}

uint16_t getReferenceTid(const SetupItem& item, uint16_t number) {
    const RCPtr<SetupItem> reference = item.findReferenceItem(number);
    return reference ? reference->getValueOr<uint16_t>(VID_REF, 0) : 0;
}

quor::String getReferenceName(const SetupItem& item, uint16_t number) {
    const RCPtr<SetupItem> target = item.getReference(number);
    return target ? target->getString(VID_NAME) : quor::String();
}

RCPtr<SetupItem> findReferenceItemTo(const SetupItem& item, const SetupItem& target) {
    // Compares the resolved targets by identity, so a broken reference never matches.
    for (const RCPtr<SetupItem>& reference : referencesOf(item))
        if (item.getReference(numberOf(*reference)) == &target) return reference;
    return nullptr;
}

void setReferenceByName(SetupItem& item, uint16_t number, uint16_t tid, const quor::String& name) {
    SetupItemAdaptor(&item).setReferenceByText(number, tid, VID_NAME, name);
}

bool copyReferencesFrom(SetupItem& item, const SetupItem& source) {
    bool isChanged = false;
    // Goes through all numbers, not only those in the source, so that a reference which only the
    // item has is noticed too.
    for (uint16_t number = 1; number <= lastOrdinaryNumber; ++number) {
        const RCPtr<SetupItem> reference = source.findReferenceItem(number);
        const RCPtr<SetupItem> former = item.findReferenceItem(number);
        const RCPtr<SetupItem> target = source.getReference(number);
        // Equal targets are enough only if they exist. If both are null, one side may have no
        // reference and the other a broken one, or they may look for different names, so the
        // references themselves are compared.
        if (item.getReference(number) == target && (target || isSameReference(former, reference))) continue;
        item.setReference(number, target);
        // A broken reference has no target to pass to `setReference`. Copying the child keeps its
        // key, so that it can still find its target later.
        if (reference && !target) item.appendCopyOf(*reference);
        isChanged = true;
    }
    return isChanged;
}

bool removeBrokenReferences(SetupItem& item) {
    std::vector<RCPtr<SetupItem>> broken = referencesOf(item);
    // Keeps only those without a target. All are looked up before the first is removed.
    std::erase_if(broken,
                  [&](const auto& reference) { return bool(item.getReference(numberOf(*reference))); });
    std::for_each(broken.rbegin(), broken.rend(), [](const auto& reference) { reference->remove(); });
    return !broken.empty();
}

void updateReference(SetupItem& reference, const SetupItem& target) {
    if (!reference.hasValue(VID_RID) || !reference.hasValue(VID_REF))
        throw quor::InternalException(
            "updateReference called on something that does not look like a reference.");
    const std::optional<uint16_t> vid = findKeyVid(reference);
    // Leaves the reference as it is if it has no key, or if the target lacks the value that serves
    // as key.
    if (!vid || !target.hasValue(*vid)) return;
    // The bytes are held in a local variable because `setValue` gets only a pointer and a size.
    const Velmora5::StoredBytes key = target.getBytes(*vid);
    reference.setValue(*vid, {key.data(), key.size()});
}

bool refersTo(const SetupItem& item, const SetupItem& target) {
    const RCPtr<SetupItem> reference = item.findReferenceItem(RID_CHANNEL);
    if (!reference || reference->getValueOr<uint16_t>(VID_REF, 0) != target.getTid()) return false;
    // The first of these values that the reference has decides, by comparing texts without a
    // lookup. A different item with the same TID and name would therefore match too.
    for (const uint16_t vid : {VID_NAME, VID_UUID_STR})
        if (reference->hasValue(vid)) return reference->findUtf8String(vid) == target.findUtf8String(vid);
    // Reached only if the reference uses some other key; then the target is looked up and compared
    // by identity.
    return item.getReference(RID_CHANNEL) == &target;
}

bool isReachable(SetupItem& item, const SetupItem& target) {
    // References can form loops.
    std::unordered_set<const SetupItem*> known{&item};
    // Holds counted pointers to non-const items, which is why `item` isn't const.
    std::vector<RCPtr<SetupItem>> waiting{&item};
    while (!waiting.empty()) {
        const RCPtr<SetupItem> next = std::move(waiting.back());
        waiting.pop_back();
        if (next == &target) return true;
        std::vector<uint16_t> numbers = getReferenceNumbers(*next);
        numbers.push_back(RID_RESET_SOURCE); // can be part of a loop too
        for (const uint16_t number : numbers) {
            const RCPtr<SetupItem> led = next->getReference(number);
            // An item is marked as known when it is queued, so it is visited once at most. With A
            // leading to B and B back to A, the second A is dropped and the search ends.
            if (led && known.insert(led.get()).second) waiting.push_back(led);
        }
    }
    return false;
}

RCPtr<SetupItem> getXref(const SetupItem& item, uint16_t number) {
    const RCPtr<SetupItem> holder = item.itemAt(TID_XREF, 0);
    return holder ? holder->getReference(number) : nullptr;
}

void setXref(SetupItem& item, uint16_t number, uint16_t keyVid, const SetupItem& target) {
    item.firstItem(TID_XREF)->createReference(number, keyVid, target);
}

void removeXref(SetupItem& item, uint16_t number) {
    const RCPtr<SetupItem> holder = item.itemAt(TID_XREF, 0);
    if (!holder) return;
    holder->removeReference(number);
    // Otherwise an empty holder would stay behind after its last reference is gone.
    if (holder->getTypeList().empty()) holder->remove();
}
