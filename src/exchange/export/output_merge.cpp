/*
 * Finds automatic outputs that compute the same, points their users at the first one, and then
 * deletes the duplicates that nothing needs any more. Two outputs count as equal if their keys
 * match, a text built from their values, children and references. The maps of known outputs are
 * shared by all channels and gauges. They identify items by their handles, so nothing may be
 * deleted until all references are merged.
 */
#include "exchange/export/output_merge.h"

#include <algorithm>
#include <string>
#include <unordered_map>
#include <unordered_set>

#include "exchange/export/stored_references.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

using Velmora5::getValueOr;
using Velmora5::ItemHandle;
using Velmora5::ItemIterator;

namespace {

bool isAutomaticOutput(ItemHandle item) {
    return item && VM5_getTid(item, nullptr) == TID_OUTPUT && getValueOr<bool>(item, VID_AUTO, false) &&
           getValueOr<bool>(item, VID_NJ_MOD_TYPE, false);
}

class OutputMergeState {
  public:
    // Collects the numbers first, because merging replaces reference items while the iterator
    // would still be walking over them.
    void mergeReferencesOf(ItemHandle owner) {
        std::vector<uint16_t> numbers;
        for (const ItemHandle reference : ItemIterator(owner, TID_REFERENCE))
            numbers.push_back(getValueOr<uint16_t>(reference, VID_RID, 0));
        for (const uint16_t number : numbers) mergeReference(owner, number);
    }

    /// The duplicates, and the automatic outputs that feed them.
    std::vector<ItemHandle> toDelete;

  private:
    /// A deeper recursion could exhaust the stack.
    static constexpr int deepestKey = 200;

    void mergeReference(ItemHandle owner, uint16_t number) {
        const ItemHandle target = VM5_getReference(owner, number);
        if (!isAutomaticOutput(target)) return;
        const ItemHandle kept = keptOutput(target, 0);
        // If the reference can't be changed, the duplicate stays in use and isn't listed.
        if (kept == target || !VM5_createReference(owner, number, VID_NAME, kept)) return;
        // Also lists the automatic outputs that fed the duplicate, up to the first ordinary
        // channel or one already listed. Some may still have other users, which deleteUnlessNeeded
        // finds out.
        for (ItemHandle link = target; isAutomaticOutput(link) && listed.insert(link).second;
             link = VM5_getReference(link, RID_INPUT))
            toDelete.push_back(link);
    }

    /// Returns the first automatic output that computes the same.
    ItemHandle keptOutput(ItemHandle output, int depth) {
        // The output is entered as its own answer before it is described, so a loop of inputs ends
        // here instead of recursing forever.
        if (const auto [known, isNew] = keptOutputs.emplace(output, output); !isNew) return known->second;
        std::string key;
        describe(key, output, depth);
        // Looks the entry up again, since describing the inputs may have added entries and made
        // the iterator invalid.
        return keptOutputs[output] = knownOutputs.emplace(std::move(key), output).first->second;
    }

    void describe(std::string& key, ItemHandle item, int depth) {
        // Beyond this depth an item is equal only to itself, so very long chains stay unmerged.
        if (depth > deepestKey) return describeIdentity(key, item);
        key += std::to_string(VM5_getTid(item, nullptr)) + '(';
        std::vector<uint16_t> vids = Velmora5::getValueList(item);
        std::ranges::sort(vids);
        for (const uint16_t vid : vids) {
            // Names and UUIDs differ even between outputs that compute the same.
            if (vid == VID_NAME || vid == VID_UUID_STR) continue;
            const auto bytes = Velmora5::findBytes(item, vid).value_or(Velmora5::StoredBytes());
            // The size keeps neighbouring values apart, as the bytes may contain any character.
            key += std::to_string(vid) + '=' + std::to_string(bytes.size()) + ':';
            key.append(bytes.data(), bytes.size());
        }
        std::vector<uint16_t> tids = Velmora5::getTypeList(item);
        std::ranges::sort(tids);
        for (const uint16_t tid : tids)
            if (tid != TID_REFERENCE)
                for (const ItemHandle child : ItemIterator(item, tid)) describe(key, child, depth + 1);
        describeReferences(key, item, depth);
        key += ')';
    }

    void describeReferences(std::string& key, ItemHandle item, int depth) {
        std::vector<uint16_t> numbers;
        for (const ItemHandle reference : ItemIterator(item, TID_REFERENCE))
            numbers.push_back(getValueOr<uint16_t>(reference, VID_RID, 0));
        std::ranges::sort(numbers);
        for (const uint16_t number : numbers) {
            const ItemHandle target = VM5_getReference(item, number);
            key += std::to_string(number) + '>';
            // Uses the kept output of the input, so equality spreads along chains: if filters F1
            // and F2 are equal, both G1 on F1 and G2 on F2 are described with F1. A sensor is
            // compared by its content, as equal outputs may have separate sensors. Other targets
            // must be the same item.
            if (isAutomaticOutput(target))
                describeIdentity(key, keptOutput(target, depth + 1));
            else if (target && number == RID_SENSOR && VM5_getTid(item, nullptr) == TID_OUTPUT &&
                     VM5_getTid(target, nullptr) != TID_OUTPUT)
                describe(key, target, depth + 1);
            else
                describeIdentity(key, target);
        }
    }

    static void describeIdentity(std::string& key, ItemHandle item) {
        key += '@' + std::to_string(reinterpret_cast<uintptr_t>(item)) + ';';
    }

    std::unordered_map<std::string, ItemHandle> knownOutputs;
    std::unordered_map<ItemHandle, ItemHandle> keptOutputs;
    std::unordered_set<ItemHandle> listed;
};

} // namespace

void mergeAutomaticOutputs(ItemHandle contents) {
    OutputMergeState state;
    for (const ItemHandle output : ItemIterator(contents, TID_OUTPUT)) state.mergeReferencesOf(output);
    for (const ItemHandle page : ItemIterator(contents, TID_SCREEN_PAGES))
        for (const ItemHandle gauge : ItemIterator(page, TID_GAUGE)) state.mergeReferencesOf(gauge);
    deleteUnlessNeeded(VM5_getRoot(VM5_getItemSession(contents)), state.toDelete);
}
