/*
 * Records what changed on a node as a set of flags, and merges these records so that a node has
 * one waiting event however often it changes. An event holds counted references to its node and to
 * the inserted items, so both outlive their removal from the setup. The queue finds a node's
 * waiting event through the place stored in the node itself, and hands the events to the nodes'
 * notify in the order in which they were first added.
 */
#include "setup/model/setup_node_event.h"

#include <algorithm>
#include <utility>

#include "framework/base/exception.h"
#include "framework/services/work_pauses.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_item.h"

SetupNodeEvent::SetupNodeEvent(SetupNode& node, Flag kind, Flag otherKind, uint32_t flags)
    : node(&node), flags(flags | kind) {
    // Passing the opposite kind would set both flags, and getItem or getGroup would then cast the
    // node to the wrong class.
    if (flags & otherKind) throw quor::InternalException("SetupNodeEvent: Invalid flags");
}

SetupNodeEvent::SetupNodeEvent(SetupItem& item, uint32_t flags) : SetupNodeEvent(item, Item, Group, flags) {}

SetupNodeEvent::SetupNodeEvent(SetupGroup& group, uint32_t flags)
    : SetupNodeEvent(group, Group, Item, flags) {}

quor::RCPtr<SetupItem> SetupNodeEvent::getItem() const {
    return has(Item) ? static_cast<SetupItem*>(node.get()) : nullptr;
}

quor::RCPtr<SetupGroup> SetupNodeEvent::getGroup() const {
    return has(Group) ? static_cast<SetupGroup*>(node.get()) : nullptr;
}

std::vector<quor::RCPtr<SetupItem>> SetupNodeEvent::getInsertedItems() const {
    std::vector<quor::RCPtr<SetupItem>> items;
    for (const quor::RCPtr<SetupNode>& item : inserted)
        items.emplace_back(static_cast<SetupItem*>(item.get()));
    return items;
}

void SetupNodeEvent::addInsertedItem(SetupItem& item) {
    inserted.emplace_back(&item);
}

void SetupNodeEvent::combineWith(const SetupNodeEvent& other) {
    if (other.node != node) throw quor::InternalException("SetupNodeEvent::combineWith not allowed");
    // Inserting into a group and then removing from it gives 1 | 4 | 8 = 13, which no longer tells
    // the order of the two.
    flags |= other.flags;
    inserted.insert(inserted.end(), other.inserted.begin(), other.inserted.end());
}

void SetupEventQueue::add(const SetupNodeEvent& event) {
    uint32_t& place = event.getNode().queuePlace;
    // The stored place isn't reset after delivery, so it counts only if it is in range and the
    // event there belongs to this node.
    if (place < events.size() && &events[place].getNode() == &event.getNode()) {
        events[place].combineWith(event);
    } else {
        place = static_cast<uint32_t>(events.size());
        events.push_back(event);
    }
}

bool SetupEventQueue::hasItemRemoval() const {
    return std::ranges::any_of(events, &SetupNodeEvent::isItemRemoval);
}

void SetupEventQueue::deliverAll() {
    // Empties the queue before the first call, so listeners that cause new events can't change the
    // list this loop runs over.
    for (const SetupNodeEvent& event : std::exchange(events, {})) {
        event.getNode().notify(event);
        quor::WorkPauses::pause();
    }
}
