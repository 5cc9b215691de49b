/*
 * Creates, follows and checks the references between a tree's items. A reference is a child item
 * with a number, the target's TID and a copy of one of the target's values, the key.
 * followReference() finds it by number; resolve() then asks the session's index for items with
 * that key, picks the one nearest to the reference's parent and may remember it on the reference.
 * referencesTo() goes the other way: it takes the references to the target's TID from the index
 * and keeps those that resolve to the target.
 */
#include "store/references.h"

#include <algorithm>
#include <boost/endian/conversion.hpp>
#include <compare>
#include <memory>
#include <optional>

#include "store/hashes.h"
#include "store/item_values.h"
#include "store/tree_session.h"

namespace Velmora5 {

namespace {

std::optional<uint16_t> readWord(const Item& item, uint16_t vid) {
    const Value* value = item.findValue(vid);
    if (!value) return std::nullopt;
    return boost::endian::load_little_u16(value->bytes());
}

void setWord(Item& item, uint16_t vid, uint16_t word) {
    uint8_t bytes[2];
    boost::endian::store_little_u16(bytes, word);
    setValue(item, vid, bytes, sizeof bytes);
}

bool canBeKey(uint16_t vid) {
    return vid != VID_REF && vid != VID_RID;
}

// The key isn't marked as such: it is the first value that is neither the number nor the target's
// TID. This is why those two VIDs are refused as keys.
Value* keyOf(const Item& reference) {
    for (Value* value : reference.values())
        if (canBeKey(value->vid())) return value;
    return nullptr;
}

// A reference without a number never matches, as an empty optional equals no word. Of several with
// the same number, the first counts.
Item* findReference(const Item& item, uint16_t number) {
    if (const Group* group = item.findGroup(TID_REFERENCE))
        for (Item* reference : group->items())
            if (readWord(*reference, VID_RID) == number) return reference;
    return nullptr;
}

// Without a subtree, the whole tree counts. An item is within itself.
bool isWithin(const Item* item, const Item* subtree) {
    if (!subtree) return true;
    while (item && item != subtree) item = item->parent();
    return item;
}

/// Tells how near an item is to another one. The nearest has the smallest distance.
struct Distance {
    // The comparison goes through the members in this order: fewer levels up win, then fewer
    // levels down, then the earlier position in the tree.
    ptrdiff_t levelsUp; ///< from the item up to the smallest subtree that has both items
    size_t levelsDown;
    std::vector<int32_t> way; ///< the way down from there: the positions of group and item at each level
    auto operator<=>(const Distance&) const = default;
};

// Both items must be in one tree, or the loop finds no shared ancestor. For two siblings, the
// parent is the second enclosing item: one level up, then a way of two positions.
Distance distance(const Item& from, const Item& to) {
    std::vector<const Item*> enclosing;
    for (const Item* item = &from; item; item = item->parent()) enclosing.push_back(item);
    std::vector<int32_t> way;
    const Item* item = &to;
    auto shared = std::find(enclosing.begin(), enclosing.end(), item);
    while (shared == enclosing.end()) {
        // Item before group, since the reversal below puts the group first and the topmost level
        // in front.
        way.insert(way.end(), {item->position(), item->group()->position()});
        item = item->parent();
        shared = std::find(enclosing.begin(), enclosing.end(), item);
    }
    std::reverse(way.begin(), way.end());
    return {shared - enclosing.begin(), way.size(), std::move(way)};
}

Item* nearest(const Item& from, const std::vector<Item*>& candidates) {
    if (candidates.size() < 2) return candidates.empty() ? nullptr : candidates.front();
    Item* best = candidates.front();
    Distance shortest = distance(from, *best);
    for (Item* candidate : candidates) {
        Distance other = distance(from, *candidate);
        if (other >= shortest) continue;
        best = candidate;
        shortest = std::move(other);
    }
    return best;
}

Item* knownTarget(const Item& reference, const Item* subtree) {
    if (!reference.resolved) return nullptr;
    ResolvedReference::Target target = reference.resolved->inTree;
    if (subtree) {
        const auto known = reference.resolved->inSubtrees.find(subtree);
        if (known == reference.resolved->inSubtrees.end()) return nullptr;
        target = known->second;
    }
    // An order of 0 marks a target that was the only candidate, so the tree's order can't change
    // the choice. Otherwise the target holds only while the index still has the order number noted
    // with it.
    return target.order == 0 || target.order == reference.session().index.order() ? target.item : nullptr;
}

Item* resolve(Item& reference, uint16_t targetTid, Value& key, const Item* subtree) {
    FindIndex& index = reference.session().index;
    if (Item* const target = knownTarget(reference, subtree)) return target;

    std::vector<Item*> candidates = index.find(targetTid, key);
    std::erase_if(candidates, [&](const Item* candidate) { return !isWithin(candidate, subtree); });
    Item* const target = nearest(*reference.parent(), candidates);
    // Remembers the target only if the index will clear it when it may change.
    if (!target || !key.shelfPlace || targetTid == TID_REFERENCE) return target;
    if (!reference.resolved) reference.resolved = std::make_unique<ResolvedReference>();
    // Each subtree has a target of its own, because leaving out candidates can make another one
    // the nearest.
    ResolvedReference& resolved = *reference.resolved;
    (subtree ? resolved.inSubtrees[subtree] : resolved.inTree) = {target,
                                                                  candidates.size() > 1 ? index.order() : 0};
    return target;
}

// Stops at the first reference that fails; `sound` then counts those that passed before it.
// References without a number pass uncounted.
class ReferenceCheck {
  public:
    bool passes(const Item& item) {
        if (item.tid() == TID_REFERENCE && !leadsSomewhere(item)) return false;
        for (const Group* group : item.groups())
            for (const Item* child : group->items())
                if (!passes(*child)) return false;
        return true;
    }

    uint32_t sound = 0;

  private:
    bool leadsSomewhere(const Item& reference) {
        const std::optional<uint16_t> number = readWord(reference, VID_RID);
        if (!number) return true;
        // Tests the answer and not the error: a reference whose target isn't found gives
        // VM5_ERROR_NONE with a null item.
        if (!followReference(*reference.parent(), *number).answer) return false;
        ++sound;
        return true;
    }
};

} // namespace

Outcome<Item*> createReference(Item& item, uint16_t number, uint16_t keyVid, Item& target) {
    Value* key = target.findValue(keyVid);
    if (!key) return {VM5_ERROR_VALUE_NOT_FOUND};
    const Item* replaced = findReference(item, number);
    // A target inside the reference to be replaced would be removed along with it.
    if (!canBeKey(keyVid) || (replaced && isWithin(&target, replaced))) return {VM5_ERROR_INVALID_PARAMETER};
    key->load(); // otherwise, reading it could fail after the old reference has been removed
    removeReference(item, number);
    if (const uint32_t refusal = item.appendItems(TID_REFERENCE, 1)) return {refusal};
    Item& reference = *item.findGroup(TID_REFERENCE)->items().back();
    setWord(reference, VID_RID, number);
    setWord(reference, VID_REF, target.tid());
    copyValue(keyVid, target, reference);
    return {VM5_ERROR_NONE, &reference};
}

uint32_t removeReference(Item& item, uint16_t number) {
    if (Item* reference = findReference(item, number)) return reference->remove();
    return VM5_ERROR_BLOCK_NOT_FOUND;
}

Outcome<Item*> followReference(const Item& item, uint16_t number, const Item* subtree) {
    Item* reference = findReference(item, number);
    if (!reference) return {VM5_ERROR_REFERENCE_NOT_FOUND};
    // A missing TID becomes 0, which is treated as a broken reference below.
    const uint16_t targetTid = readWord(*reference, VID_REF).value_or(0);
    Value* key = keyOf(*reference);
    if (!targetTid || !key) return {VM5_ERROR_REFERENCE_NOT_FOUND};
    return {VM5_ERROR_NONE, resolve(*reference, targetTid, *key, subtree)};
}

Outcome<uint16_t> referenceKey(const Item& item, uint16_t number) {
    const Item* reference = findReference(item, number);
    if (!reference) return {VM5_ERROR_REFERENCE_NOT_FOUND};
    const Value* key = keyOf(*reference);
    if (!key) return {VM5_ERROR_VALUE_NOT_FOUND};
    return {VM5_ERROR_NONE, key->vid()};
}

std::vector<Item*> referencesTo(Item& target, const Item* subtree) {
    const uint16_t targetTid = target.tid();
    // Serves only as a carrier for the value to search for; it is never appended to the tree.
    Item sample(target.session());
    setWord(sample, VID_REF, targetTid);
    std::vector<Item*> references = target.session().index.find(TID_REFERENCE, *sample.findValue(VID_REF));
    // An equal key isn't enough: another item with the same key may be nearer to the reference, so
    // the last test resolves it. The cheaper tests come first.
    std::erase_if(references, [&](Item* reference) {
        Value* key = keyOf(*reference);
        Value* own = key ? target.findValue(key->vid()) : nullptr;
        // Most references have another key, and needn't be resolved.
        return !own || valueHash(*own) != valueHash(*key) || !isWithin(reference, subtree) ||
               resolve(*reference, targetTid, *key, subtree) != &target;
    });
    return references;
}

Outcome<uint32_t> checkReferences(const Item& item) {
    ReferenceCheck check;
    const bool passed = check.passes(item);
    return {passed ? VM5_ERROR_NONE : VM5_ERROR_REFERENCE_NOT_FOUND, check.sound};
}

} // namespace Velmora5
