#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "store/outcome.h"

namespace Velmora5 {

class Item;

// A reference is a child item of TID_REFERENCE. VID_RID holds the reference's number, and VID_REF the
// target's TID. The first other value is the key: a copy of one of the target's values.
//
// If several items fit, the nearest item is the target: it shares the smallest subtree with the reference.
//
// All functions may throw FileError.

/// The target that was found for a reference. FindIndex clears it when other items may fit the key.
struct ResolvedReference {
    struct Target {
        Item* item = nullptr;
        uint64_t order = 0; ///< FindIndex::order at the time of the search if several items fit; else 0
    };
    Target inTree;
    std::unordered_map<const Item*, Target> inSubtrees; ///< by the subtree's root
};

/// Adds a reference and returns it. An older reference with the same number is removed.
Outcome<Item*> createReference(Item& item, uint16_t number, uint16_t keyVid, Item& target);
uint32_t removeReference(Item& item, uint16_t number);
/// Returns the target. Searches the given subtree, or the whole tree for null.
Outcome<Item*> followReference(const Item& item, uint16_t number, const Item* subtree = nullptr);
/// Returns the VID of the reference's key.
Outcome<uint16_t> referenceKey(const Item& item, uint16_t number);
/// Returns the references to the target in a subtree, or in the whole tree for null.
std::vector<Item*> referencesTo(Item& target, const Item* subtree = nullptr);
/// Counts the references in an item's subtree. Stops with an error at the first that leads to no item.
Outcome<uint32_t> checkReferences(const Item& item);

} // namespace Velmora5
