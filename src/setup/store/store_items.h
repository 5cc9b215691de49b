#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <vector>

#include "store/velmora5.h"

// Functions for the items of a bare store. Their changes can't be undone. A null item has no children.

namespace Velmora5 {

/// Return the VIDs of an item's values, and the TIDs of its children, in the store's order.
std::vector<uint16_t> getValueList(ItemHandle item);
std::vector<uint16_t> getTypeList(ItemHandle item);

/// Appends a child and returns it, or null if the store refuses it.
ItemHandle appendItem(ItemHandle item, uint16_t tid);
/// Return a child of this TID, or null if there is none.
ItemHandle getItemAt(ItemHandle item, uint16_t tid, uint32_t index);
ItemHandle lastItem(ItemHandle item, uint16_t tid);
/// Returns the first child of this TID. Appends one if there is none.
ItemHandle firstOrAppend(ItemHandle item, uint16_t tid);

/// True if all items below two items are equal, in the same order. The two items must not be null.
bool areSubtreesEqual(ItemHandle item, ItemHandle other);

/// Iterates over the children of one TID that an item had when the iterator was made.
///
///     for (ItemHandle output : ItemIterator(root, TID_OUTPUT)) ...
///
/// To delete children on the way, call `next` until it returns null, and delete with `eraseCurrent`.
class ItemIterator {
  public:
    using value_type = ItemHandle;
    using difference_type = std::ptrdiff_t;

    ItemIterator(ItemHandle parent, uint16_t tid);

    ItemHandle next();
    /// Deletes the child that `next` returned last.
    void eraseCurrent();

    ItemIterator begin() const;
    std::default_sentinel_t end() const { return {}; }
    ItemHandle operator*() const { return current; }
    ItemIterator& operator++() {
        next();
        return *this;
    }
    void operator++(int) { next(); }
    bool operator==(std::default_sentinel_t) const { return !current; }

  private:
    ItemHandle parent;
    ItemHandle current = nullptr;
    uint16_t tid;
    uint16_t count;
    uint32_t nextIndex = 0;
};

} // namespace Velmora5
