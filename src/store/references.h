#pragma once

#include <cstdint>
#include <unordered_map>

namespace Velmora5 {

class Item;

/// What a reference's item was found to lead to, by the root of the subtree that was searched. Stale once the
/// index has another generation for the reference's key.
struct ResolvedReference {
    int32_t generation = 0;
    std::unordered_map<const Item*, Item*> targets;
};

} // namespace Velmora5
