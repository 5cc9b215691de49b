#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/setup_node.h"

class SetupGroup;

/// What has changed at one node of a setup. It keeps the node alive.
class SetupNodeEvent {
  public:
    enum Flag : uint32_t {
        Group = 1, ///< the node is a group
        Item = 2,  ///< the node is an item
        Inserted = 4,
        Removed = 8, ///< the item itself, or items of the group
        Moved = 16,
        ValueChanged = 32
    };

    /// What the node is needn't be among the flags. Throws quor::InternalException when they tell otherwise.
    SetupNodeEvent(SetupItem& item, uint32_t flags);
    SetupNodeEvent(SetupGroup& group, uint32_t flags);

    uint32_t getFlags() const { return flags; }
    bool has(Flag flag) const { return flags & flag; }
    bool isItemRemoval() const { return has(Item) && has(Removed); }

    SetupNode& getNode() const { return *node; }
    uint16_t getTid() const { return node->getTid(); }
    /// Null for an event of the other kind.
    quor::RCPtr<SetupItem> getItem() const;
    quor::RCPtr<SetupGroup> getGroup() const;

    /// The items that came into a group. They may have been removed since.
    std::vector<quor::RCPtr<SetupItem>> getInsertedItems() const;
    void addInsertedItem(SetupItem& item);

    /// Adds what another event tells of the same node. Throws quor::InternalException for another node.
    void combineWith(const SetupNodeEvent& other);

  private:
    SetupNodeEvent(SetupNode& node, Flag kind, Flag otherKind, uint32_t flags);

    quor::RCPtr<SetupNode> node;
    uint32_t flags;
    std::vector<quor::RCPtr<SetupNode>> inserted;
};

/// Holds back events while a setup is being changed: one for each node, in the order in which the nodes
/// changed first.
class SetupEventQueue {
  public:
    void add(const SetupNodeEvent& event);
    bool isEmpty() const { return events.empty(); }
    bool hasItemRemoval() const;
    /// Tells all events. Those that come meanwhile wait for the next time; those behind a listener that
    /// throws are dropped.
    void deliverAll();

  private:
    std::vector<SetupNodeEvent> events;
};
