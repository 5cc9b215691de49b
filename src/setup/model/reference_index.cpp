/*
 * Finds references by what they look for: a value ID and a hash of that value. One map leads from
 * this key to the references, and a second one from each reference to its key and its place in the
 * list, so that it can be taken out again. A search hashes the target's own values for the IDs in
 * use as keys, and then resolves each candidate to see whether it really leads to the target.
 */
#include "setup/model/reference_index.h"

#include <algorithm>

#include <xxhash.h>

#include "setup/model/setup_item.h"
#include "setup/store/ids.h"

using quor::RCPtr;

void ReferenceIndex::update(SetupItem& reference) {
    // The old entry is found through its stored place, as the changed reference may no longer give
    // the old key.
    remove(reference);
    const std::optional<Key> key = keyOf(reference);
    if (!key) return;
    if (std::ranges::find(keyVids, key->vid) == keyVids.end()) keyVids.push_back(key->vid);
    References& references = referencesByKey[*key];
    // An iterator of a list stays valid when other elements are added or erased, so it can be kept
    // as the place.
    places[&reference] = {*key, references.insert(references.end(), &reference)};
}

void ReferenceIndex::remove(const SetupItem& reference) {
    const auto place = places.find(&reference);
    if (place == places.end()) return;
    const auto references = referencesByKey.find(place->second.key);
    references->second.erase(place->second.position);
    if (references->second.empty()) referencesByKey.erase(references);
    places.erase(place);
}

std::vector<RCPtr<SetupItem>> ReferenceIndex::findReferencesTo(const SetupItem& target) const {
    std::vector<RCPtr<SetupItem>> found;
    // The callback refuses each reference, so the search doesn't stop at the first one.
    hasReferenceTo(target, [&](SetupItem& reference) {
        found.emplace_back(&reference);
        return false;
    });
    return found;
}

bool ReferenceIndex::hasReferenceTo(const SetupItem& target,
                                    const std::function<bool(SetupItem&)>& accepts) const {
    for (const uint16_t vid : keyVids) {
        if (!target.hasValue(vid)) continue;
        const auto references = referencesByKey.find({vid, hashOf(target, vid)});
        if (references == referencesByKey.end()) continue;
        // Several items may have the same name, so the actual target is compared.
        for (SetupItem* const reference : references->second) {
            const auto number = reference->getValueOr<uint16_t>(VID_RID, 0);
            if (reference->getParent()->getReference(number) == &target && accepts(*reference)) return true;
        }
    }
    return false;
}

std::optional<ReferenceIndex::Key> ReferenceIndex::keyOf(const SetupItem& reference) {
    const bool isComplete =
        reference.getValueOr<uint16_t>(VID_RID, 0) != 0 && reference.getValueOr<uint16_t>(VID_REF, 0) != 0;
    if (!isComplete) return std::nullopt;
    // The first value besides VID_RID and VID_REF is the one that the target must share. A
    // reference without such a value isn't indexed.
    for (const uint16_t vid : reference.getValueList())
        if (vid != VID_RID && vid != VID_REF) return Key{vid, hashOf(reference, vid)};
    return std::nullopt;
}

uint32_t ReferenceIndex::hashOf(const SetupItem& item, uint16_t vid) {
    if (VM5_isVariableSize(vid) || VM5_isLongVariableSize(vid)) {
        // The same text may be stored in different encodings.
        const std::string text = item.getUtf8String(vid);
        return XXH32(text.data(), text.size(), 0);
    }
    const Velmora5::StoredBytes bytes = item.getBytes(vid);
    return bytes.empty() ? 0 : XXH32(bytes.data(), bytes.size(), 0);
}
