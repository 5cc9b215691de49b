#pragma once

#include "store/velmora5.h"

namespace Velmora5 {

/// Visits an item and all items below it. Each item comes before its children, in the store's order:
///
///     for (StoreTreeCursor cursor(root); cursor.item(); cursor.next()) ...
///
/// The caller may change values during the visit, but must not add, move or delete items.
class StoreTreeCursor {
  public:
    explicit StoreTreeCursor(ItemHandle top) : top(top), current(top) {}

    /// Returns null when all items have been visited.
    ItemHandle item() const { return current; }
    /// Goes to the next item. False if there is none.
    bool next();

  private:
    ItemHandle top;
    ItemHandle current;
};

} // namespace Velmora5
