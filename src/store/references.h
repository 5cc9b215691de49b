#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "store/outcome.h"

namespace Velmora5 {

class Item;

// A reference is a child item of TID_REFERENCE. It has a number, VID_RID, and names its target by the TID, in
// VID_REF, and by a copy of one of its values, the key: the reference's first value that is neither of the
// two. Of several targets that fit, the nearest counts: the one within the smallest subtree that the
// referring item shares with any, there the one with the fewest levels above it, there the first.
//
// All may throw FileError.

/// What a reference was found to lead to. FindIndex has it forgotten when other items fit the key.
struct ResolvedReference {
    struct Target {
        Item* item = nullptr;
        uint64_t order = 0; ///< FindIndex::order, if that was what decided between several
    };
    Target inTree;
    std::unordered_map<const Item*, Target> inSubtrees; ///< by their roots
};

/// Replaces a reference with the same number and gives the new one.
Outcome<Item*> createReference(Item& item, uint16_t number, uint16_t keyVid, Item& target);
uint32_t removeReference(Item& item, uint16_t number);
/// The target; searches a subtree, or the whole tree for null.
Outcome<Item*> followReference(const Item& item, uint16_t number, const Item* subtree = nullptr);
/// The VID of the key.
Outcome<uint16_t> referenceKey(const Item& item, uint16_t number);
/// The references in a subtree that lead to an item if no more than that subtree is searched; null for the
/// whole tree.
std::vector<Item*> referencesTo(Item& target, const Item* subtree = nullptr);
/// Follows all references from an item on and counts them, up to the first that leads nowhere.
Outcome<uint32_t> checkReferences(const Item& item);

} // namespace Velmora5
