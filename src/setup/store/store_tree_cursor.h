#pragma once

#include "store/velmora5.h"

namespace Velmora5 {

/// Visits an item and everything below it, each item before its children, the groups in the store's order:
///
///     for (StoreTreeCursor cursor(root); cursor.item(); cursor.next()) ...
///
/// The visitor may change an item's values, but neither items nor groups.
class StoreTreeCursor {
  public:
    explicit StoreTreeCursor(ItemHandle top) : top(top), current(top) {}

    /// Null once all were visited.
    ItemHandle item() const { return current; }
    /// False when there is no further item.
    bool next();

  private:
    ItemHandle top;
    ItemHandle current;
};

} // namespace Velmora5
