#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>
#include <vector>

#include "store/velmora5.h"

// The items of a bare store tree. Nothing here can be undone. Where an item may be null, it has no children.

namespace Velmora5 {

/// The numbers of an item's values and of the groups of its children, in the store's order.
std::vector<uint16_t> getValueList(ItemHandle item);
std::vector<uint16_t> getTypeList(ItemHandle item);

/// A new last child; null when the store refuses it.
ItemHandle appendItem(ItemHandle item, uint16_t tid);
/// Null when there is no such child.
ItemHandle getItemAt(ItemHandle item, uint16_t tid, uint32_t index);
ItemHandle lastItem(ItemHandle item, uint16_t tid);
/// The first child, which is made when there is none.
ItemHandle firstOrAppend(ItemHandle item, uint16_t tid);

/// Whether two items have the same children with the same values, in the same order. The items' own values
/// don't count.
bool areSubtreesEqual(ItemHandle item, ItemHandle other);

/// Walks over an item's children of one TID, as far as they stood there when the walk was made. It ends early
/// at a child that is detached.
///
///     for (ItemHandle output : ItemIterator(root, TID_OUTPUT)) ...
///
/// A walk that deletes children calls `next` until it gives null, and leaves deleting to `eraseCurrent`.
class ItemIterator {
  public:
    using value_type = ItemHandle;
    using difference_type = std::ptrdiff_t;

    ItemIterator(ItemHandle parent, uint16_t tid);

    ItemHandle next();
    /// Deletes the child that `next` gave last; the walk goes on with the one behind it.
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
