#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/setup_node.h"

class ValueInterface;

/// The children of one TID below an item of an open setup, in their order.
///
/// A group whose item was removed keeps its items, which were removed as well. Changing it throws
/// quor::ObjectExpiredException.
class SetupGroup final : public SetupNode {
  public:
    ~SetupGroup() override;

    quor::RCPtr<SetupItem> getParent() const override;

    uint32_t count() const { return static_cast<uint32_t>(nodes.size()); }
    /// Null past the end.
    quor::RCPtr<SetupItem> itemAt(uint32_t index) const;
    /// Null when there is none.
    quor::RCPtr<SetupItem> lastItem() const;
    /// As they are now: the group may change while they are visited.
    std::vector<quor::RCPtr<SetupItem>> items() const;

    /// A new last item. Throws VelmoraError when the store refuses it.
    quor::RCPtr<SetupItem> append();
    /// A new item at an index; past the end it becomes the last one.
    quor::RCPtr<SetupItem> insert(uint32_t index);
    /// The first item, which is made when there is none.
    quor::RCPtr<SetupItem> firstOrAppend();
    /// A copy of an item of any store behind the last item. Throws quor::Exception for one of another TID.
    quor::RCPtr<SetupItem> appendCopyOf(const ValueInterface& source);

    /// Nothing happens when there is no such item. Throws quor::InternalException when the store refuses.
    void remove(uint32_t index);
    void removeLast();
    void removeAll();
    /// Appends or removes items at the end. Whether there was something to do.
    bool resize(uint32_t newCount);

    /// Puts the items in the order of a number of 2 bytes. Items without it have the fallback.
    void sortByNumber(uint16_t vid, uint16_t fallback);

  private:
    friend class Setup;
    friend class SetupItem;

    SetupGroup(SetupItem& parent, uint16_t tid);

    SetupNode* nodeAbove() const override;
    uint32_t storeCount() const;

    /// Makes the nodes of all items that the store has.
    void load();
    void expire();

    // These follow what has already happened in the store.
    /// Answers the first new item.
    quor::RCPtr<SetupItem> mirrorInserted(uint32_t first, uint32_t last);
    void mirrorRemoved(uint32_t first, uint32_t last);
    void mirrorMoved(uint32_t from, uint32_t to);

    quor::RCPtr<SetupItem> makeNode(uint32_t index);

    SetupItem* parent; // null once it was removed
    std::vector<quor::RCPtr<SetupItem>> nodes;
};
