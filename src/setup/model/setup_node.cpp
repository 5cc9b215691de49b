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
    // Keeps each node alive during the call, as listeners may remove any node.
    for (quor::RCPtr<SetupNode> node(this); node; node = node->nodeAbove()) {
        node->tellListeners(event);
        if (event.isItemRemoval()) return; // the group has an event of its own
    }
}

void SetupNode::tellListeners(const SetupNodeEvent& event) {
    if (isValid()) {
        listeners.call(&SetupNodeListener::onNodeEvent, event);
    } else if (event.isItemRemoval()) {
        // Other changes of a removed item don't matter any more.
        const SetupNodeEvent removal(*event.getItem(), SetupNodeEvent::Removed);
        listeners.call(&SetupNodeListener::onNodeEvent, removal);
    }
}
