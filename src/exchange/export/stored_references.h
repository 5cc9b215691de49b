#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "store/velmora5.h"

// The references in a bare store.

struct StoredReference {
    Velmora5::ItemHandle item; ///< the owner's child that holds it
    Velmora5::ItemHandle owner;
    uint16_t number;
    Velmora5::ItemHandle target; ///< null when it leads nowhere
};

/// Those of an item and of all below it.
std::vector<StoredReference> listStoredReferences(Velmora5::ItemHandle item);

/// Deletes each of the items unless references lead to it, over any number of the others, from what stays.
/// None of them stands below another.
void deleteUnlessNeeded(Velmora5::ItemHandle root, const std::vector<Velmora5::ItemHandle>& items);
