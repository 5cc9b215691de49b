#pragma once

#include <cstdint>

#include "framework/base/listener_list.h"
#include "framework/base/rc_object.h"

class Setup;
class SetupItem;
class SetupNodeEvent;

/// Hears of all changes of the nodes that it listens to, and of those below them. It leaves its nodes before
/// it is destroyed.
class SetupNodeListener {
  public:
    virtual ~SetupNodeListener() = default;
    virtual void onNodeEvent(const SetupNodeEvent& event) = 0;
};

/// An open setup is a tree of these: items with values, and below each item a group for every TID of its
/// children. Belongs to the thread that works on the setup.
///
/// A node that was removed lives on as long as somebody holds it, but leads nowhere: it has no parent, no
/// setup and no values. Undo brings a new node in its place.
class SetupNode : public virtual quor::LocalRCObject {
  public:
    SetupNode(const SetupNode&) = delete;
    SetupNode& operator=(const SetupNode&) = delete;

    /// Whether it still belongs to its setup.
    bool isValid() const { return setup; }
    /// Throws quor::InternalException for a node that was removed.
    Setup& getSetup() const;
    /// The item above. Null for the root, and for a node that was removed.
    virtual quor::RCPtr<SetupItem> getParent() const = 0;
    /// What kind of items it is or holds; 0 for the root. A removed node keeps it.
    uint16_t getTid() const { return tid; }

    /// A listener that is added twice is called once.
    void addListener(SetupNodeListener* listener);
    void removeListener(const SetupNodeListener* listener) { listeners.remove(listener); }
    /// Tells an event to the listeners of this node and of all above it, the nearest first.
    void notify(const SetupNodeEvent& event);

  protected:
    SetupNode(Setup& setup, uint16_t tid) : setup(&setup), tid(tid) {}

    /// Throws quor::ObjectExpiredException for a node that was removed.
    Setup& requireSetup() const;
    /// The item of a group, or the group of an item.
    virtual SetupNode* nodeAbove() const = 0;

    Setup* setup; // null once the node was removed

  private:
    friend class SetupEventQueue;

    void tellListeners(const SetupNodeEvent& event);

    const uint16_t tid;
    uint32_t queuePlace = 0; // of its event, if there is one
    quor::ListenerList<SetupNodeListener> listeners;
};
