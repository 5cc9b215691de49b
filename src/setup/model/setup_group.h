#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/setup_node.h"

class ValueInterface;

/// The children of one TID below an item of an open setup, in their order.
///
/// After the parent item was removed, changing the group throws quor::ObjectExpiredException.
class SetupGroup final : public SetupNode {
  public:
    ~SetupGroup() override;

    quor::RCPtr<SetupItem> getParent() const override;

    uint32_t count() const { return static_cast<uint32_t>(nodes.size()); }
    /// Returns null past the end.
    quor::RCPtr<SetupItem> itemAt(uint32_t index) const;
    /// Returns null if the group is empty.
    quor::RCPtr<SetupItem> lastItem() const;
    /// Returns a copy of the list, as the group may change during an iteration.
    std::vector<quor::RCPtr<SetupItem>> items() const;

    /// Appends an item. Throws VelmoraError if the store refuses it.
    quor::RCPtr<SetupItem> append();
    /// Inserts an item at an index, or at the end if the index is past the end.
    quor::RCPtr<SetupItem> insert(uint32_t index);
    /// Returns the first item. Appends one if the group is empty.
    quor::RCPtr<SetupItem> firstOrAppend();
    /// Appends a copy of an item of any store. Throws quor::Exception if it has another TID.
    quor::RCPtr<SetupItem> appendCopyOf(const ValueInterface& source);

    /// Removes an item. Does nothing if there is none at the index.
    void remove(uint32_t index);
    void removeLast();
    void removeAll();
    /// Appends or removes items at the end. True if the count changed.
    bool resize(uint32_t newCount);

    /// Sorts the items by a 2-byte value. The fallback stands for a missing value.
    void sortByNumber(uint16_t vid, uint16_t fallback);

  private:
    friend class Setup;
    friend class SetupItem;

    SetupGroup(SetupItem& parent, uint16_t tid);

    SetupNode* nodeAbove() const override;
    uint32_t storeCount() const;

    /// Creates the nodes for the group's items.
    void load();
    void expire();

    // These functions update the nodes after the store has changed.
    /// Returns the first new item.
    quor::RCPtr<SetupItem> mirrorInserted(uint32_t first, uint32_t last);
    void mirrorRemoved(uint32_t first, uint32_t last);
    void mirrorMoved(uint32_t from, uint32_t to);

    quor::RCPtr<SetupItem> makeNode(uint32_t index);

    SetupItem* parent; // null if it was removed
    std::vector<quor::RCPtr<SetupItem>> nodes;
};
