#pragma once

#include <cstdint>

#include "framework/base/listener_list.h"
#include "framework/base/rc_object.h"

class Setup;
class SetupItem;
class SetupNodeEvent;

/// Is notified of all changes of the nodes that it was added to, and of all nodes below them. It must be
/// removed from its nodes before it is destroyed.
class SetupNodeListener {
  public:
    virtual ~SetupNodeListener() = default;
    virtual void onNodeEvent(const SetupNodeEvent& event) = 0;
};

/// A node in the tree of an open setup: an item with values, or a group. Below each item, there is a group
/// for each TID of its children. Only the thread that uses the setup may use its nodes.
///
/// A removed node has no parent, no setup and no values. Undo creates a new node.
class SetupNode : public virtual quor::LocalRCObject {
  public:
    SetupNode(const SetupNode&) = delete;
    SetupNode& operator=(const SetupNode&) = delete;

    /// False after the node was removed from its setup.
    bool isValid() const { return setup; }
    /// Throws quor::InternalException if the node was removed.
    Setup& getSetup() const;
    /// Returns the item above this node. Null for the root, and for a removed node.
    virtual quor::RCPtr<SetupItem> getParent() const = 0;
    /// Returns the TID of the item, or of the group's items. 0 for the root. A removed node keeps its TID.
    uint16_t getTid() const { return tid; }

    /// Adds a listener. Adding it twice has no further effect.
    void addListener(SetupNodeListener* listener);
    void removeListener(const SetupNodeListener* listener) { listeners.remove(listener); }
    /// Notifies the listeners of this node and of all nodes above it, from bottom to top.
    void notify(const SetupNodeEvent& event);

  protected:
    SetupNode(Setup& setup, uint16_t tid) : setup(&setup), tid(tid) {}

    /// Throws quor::ObjectExpiredException if the node was removed.
    Setup& requireSetup() const;
    /// Returns the parent item of a group, or the group that contains an item.
    virtual SetupNode* nodeAbove() const = 0;

    Setup* setup; // null if the node was removed

  private:
    friend class SetupEventQueue;

    void tellListeners(const SetupNodeEvent& event);

    const uint16_t tid;
    uint32_t queuePlace = 0; // the position of this node's event in the queue, if there is one
    quor::ListenerList<SetupNodeListener> listeners;
};
