#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/setup_node.h"

class SetupGroup;

/// The changes of one node of a setup. The event keeps the node alive.
class SetupNodeEvent {
  public:
    enum Flag : uint32_t {
        Group = 1, ///< the node is a group
        Item = 2,  ///< the node is an item
        Inserted = 4,
        Removed = 8, ///< the item itself was removed, or items of the group
        Moved = 16,
        ValueChanged = 32
    };

    /// The flags Group and Item can be omitted.
    SetupNodeEvent(SetupItem& item, uint32_t flags);
    SetupNodeEvent(SetupGroup& group, uint32_t flags);

    uint32_t getFlags() const { return flags; }
    bool has(Flag flag) const { return flags & flag; }
    bool isItemRemoval() const { return has(Item) && has(Removed); }

    SetupNode& getNode() const { return *node; }
    uint16_t getTid() const { return node->getTid(); }
    /// Returns null if the node is a group.
    quor::RCPtr<SetupItem> getItem() const;
    quor::RCPtr<SetupGroup> getGroup() const;

    /// Returns the items that were added to a group. They may have been removed since.
    std::vector<quor::RCPtr<SetupItem>> getInsertedItems() const;
    void addInsertedItem(SetupItem& item);

    /// Adds the changes of another event of the same node.
    void combineWith(const SetupNodeEvent& other);

  private:
    SetupNodeEvent(SetupNode& node, Flag kind, Flag otherKind, uint32_t flags);

    quor::RCPtr<SetupNode> node;
    uint32_t flags;
    std::vector<quor::RCPtr<SetupNode>> inserted;
};

/// Holds back events while a setup is being changed, one for each changed node.
class SetupEventQueue {
  public:
    void add(const SetupNodeEvent& event);
    bool isEmpty() const { return events.empty(); }
    bool hasItemRemoval() const;
    /// Delivers all events. Events that are added meanwhile wait for the next call. If a listener throws, the
    /// remaining events are dropped.
    void deliverAll();

  private:
    std::vector<SetupNodeEvent> events;
};
