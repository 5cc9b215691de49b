#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "store/velmora5.h"

// The references in a store, which needn't be open as a setup.

struct StoredReference {
    Velmora5::ItemHandle item; ///< the reference itself, a child of `owner`
    Velmora5::ItemHandle owner;
    uint16_t number;
    Velmora5::ItemHandle target; ///< null if the reference leads nowhere
};

/// Returns the references of an item and of all items below it.
std::vector<StoredReference> listStoredReferences(Velmora5::ItemHandle item);

/// Deletes the listed items, except those that unlisted items need. No listed item may be below another one.
void deleteUnlessNeeded(Velmora5::ItemHandle root, const std::vector<Velmora5::ItemHandle>& items);
