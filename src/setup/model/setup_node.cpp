#include "setup/model/setup_node.h"

#include "framework/base/exception.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_node_event.h"

Setup& SetupNode::getSetup() const {
    if (!setup) throw quor::InternalException("Invalid setup pointer");
    return *setup;
}

Setup& SetupNode::requireSetup() const {
    if (!setup) throw quor::ObjectExpiredException();
    return *setup;
}

void SetupNode::addListener(SetupNodeListener* listener) {
    if (!listeners.contains(listener)) listeners.add(listener);
}

void SetupNode::notify(const SetupNodeEvent& event) {
    // Listeners may remove any node, this one included.
    for (quor::RCPtr<SetupNode> node(this); node; node = node->nodeAbove()) {
        node->tellListeners(event);
        if (event.isItemRemoval()) return; // the group tells of it in its own words
    }
}

void SetupNode::tellListeners(const SetupNodeEvent& event) {
    if (isValid()) {
        listeners.call(&SetupNodeListener::onNodeEvent, event);
    } else if (event.isItemRemoval()) {
        // What else was changed before the item was removed is of no use any more.
        const SetupNodeEvent removal(*event.getItem(), SetupNodeEvent::Removed);
        listeners.call(&SetupNodeListener::onNodeEvent, removal);
    }
}
