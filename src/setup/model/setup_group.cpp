/*
 * Mirrors the store's items of one TID below a parent as a list of nodes, and keeps both in the
 * same order. A change first goes to the store through `changeStore()`, then a mirror function
 * brings `nodes` in line, and events are raised last, so listeners find the new state. Between the
 * first two steps, `storeCount()` and `count()` differ, which several methods use to tell whether
 * the store has done its part.
 */
#include "setup/model/setup_group.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "setup/model/setup.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_node_event.h"
#include "setup/store/store_items.h"

using quor::RCPtr;
using Velmora5::ItemHandle;

SetupGroup::SetupGroup(SetupItem& parent, uint16_t tid)
    : SetupNode(parent.getSetup(), tid), parent(&parent) {}

SetupGroup::~SetupGroup() = default;

SetupNode* SetupGroup::nodeAbove() const {
    return parent;
}

RCPtr<SetupItem> SetupGroup::getParent() const {
    return parent;
}

RCPtr<SetupItem> SetupGroup::itemAt(uint32_t index) const {
    return index < count() ? nodes[index] : nullptr;
}

RCPtr<SetupItem> SetupGroup::lastItem() const {
    return nodes.empty() ? nullptr : nodes.back();
}

std::vector<RCPtr<SetupItem>> SetupGroup::items() const {
    return nodes;
}

uint32_t SetupGroup::storeCount() const {
    return VM5_getItemCount(parent->storeItem(), getTid());
}

void SetupGroup::load() {
    const uint32_t stored = storeCount();
    nodes.reserve(stored);
    for (uint32_t index = 0; index < stored; ++index) nodes.push_back(makeNode(index));
}

RCPtr<SetupItem> SetupGroup::makeNode(uint32_t index) {
    const ItemHandle item = Velmora5::getItemAt(parent->storeItem(), getTid(), index);
    if (!item) throw quor::InternalException("SetupGroup::load openItem failure");
    RCPtr<SetupItem> node(new SetupItem(*setup, this, getTid(), item));
    node->load();
    return node;
}

// The node list stays filled, so `count()` keeps its value after the parent's removal. Changes
// have to call `requireSetup()` before they use `parent`, which is null by then.
void SetupGroup::expire() {
    setup = nullptr;
    parent = nullptr;
    for (const RCPtr<SetupItem>& node : nodes) node->expire();
}

// ---- Changes

RCPtr<SetupItem> SetupGroup::append() {
    return insert(count());
}

RCPtr<SetupItem> SetupGroup::insert(uint32_t index) {
    VelmoraUndoProxy& store = requireSetup().changeStore();
    const uint32_t last = count();
    store.appendItem(parent->storeItem(), getTid());
    // The item is appended first and then moved into place. With 3 items, `insert(1)` moves index
    // 3 to 1, while `insert(9)` is limited to 3 and needs no move.
    index = std::min(index, last);
    if (index != last) store.moveItem(parent->storeItem(), getTid(), last, index);
    return mirrorInserted(index, index);
}

RCPtr<SetupItem> SetupGroup::firstOrAppend() {
    return nodes.empty() ? append() : nodes.front();
}

RCPtr<SetupItem> SetupGroup::appendCopyOf(const ValueInterface& source) {
    VelmoraUndoProxy& store = requireSetup().changeStore();
    if (VM5_getTid(source.storeItem(), nullptr) != getTid())
        throw quor::Exception("Can't insert item of the wrong TID into a group.");
    const uint32_t index = count();
    store.appendCopyOf(parent->storeItem(), source.storeItem());
    if (storeCount() == index)
        throw quor::InternalException(quor::translate("SetupModel::appendCopyOf failed"));
    return mirrorInserted(index, index);
}

void SetupGroup::remove(uint32_t index) {
    if (index >= count()) return;
    requireSetup().changeStore().deleteItem(parent->storeItem(), getTid(), index);
    if (storeCount() == count()) throw quor::InternalException("Failed to delete velmora item");
    mirrorRemoved(index, index);
}

void SetupGroup::removeLast() {
    if (!nodes.empty()) remove(count() - 1);
}

void SetupGroup::removeAll() {
    if (nodes.empty()) return;
    VelmoraUndoProxy& store = requireSetup().changeStore();
    // The store deletes the last item first, and may fail halfway.
    const auto mirror = [this] {
        // If the store stops with 2 of 5 items left, nodes 2 to 4 are removed.
        if (storeCount() < count()) mirrorRemoved(storeCount(), count() - 1);
    };
    try {
        store.deleteItems(parent->storeItem(), getTid());
    } catch (...) {
        mirror();
        throw;
    }
    mirror();
}

bool SetupGroup::resize(uint32_t newCount) {
    const bool isChange = newCount != count();
    while (count() < newCount) append();
    while (count() > newCount) removeLast();
    return isChange;
}

void SetupGroup::sortByNumber(uint16_t vid, uint16_t fallback) {
    std::vector<RCPtr<SetupItem>> sorted = nodes;
    std::ranges::stable_sort(
        sorted, {}, [&](const RCPtr<SetupItem>& item) { return item->getValueOr<uint16_t>(vid, fallback); });
    // Positions are filled from the front, so a move leaves those already settled alone. Numbers
    // 3, 1, 2 become 1, 3, 2 and then 1, 2, 3. The loop runs over a copy, as `moveTo` reorders
    // `nodes`.
    for (uint32_t index = 0; index < sorted.size(); ++index) sorted[index]->moveTo(index);
}

// ---- Changes of the store

RCPtr<SetupItem> SetupGroup::mirrorInserted(uint32_t first, uint32_t last) {
    // The new nodes are all made before the list changes, so an exception from `makeNode` leaves
    // `nodes` as it was.
    std::vector<RCPtr<SetupItem>> added;
    for (uint32_t index = first; index <= last; ++index) added.push_back(makeNode(index));
    nodes.insert(nodes.begin() + first, added.begin(), added.end());
    SetupNodeEvent event(*this, SetupNodeEvent::Inserted);
    for (const RCPtr<SetupItem>& node : added) event.addInsertedItem(*node);
    setup->raise(event);
    return added.front();
}

void SetupGroup::mirrorRemoved(uint32_t first, uint32_t last) {
    const auto begin = nodes.begin() + first;
    const auto end = nodes.begin() + last + 1;
    // These references keep the nodes alive for their events, after they have left the list and
    // expired.
    const std::vector<RCPtr<SetupItem>> removed(begin, end);
    nodes.erase(begin, end);
    for (const RCPtr<SetupItem>& node : removed) node->expire();

    Setup& owner = *setup; // a listener may remove this group too
    const RCPtr<SetupGroup> self(this);
    for (const RCPtr<SetupItem>& node : removed) owner.raise({*node, SetupNodeEvent::Removed});
    owner.raise({*this, SetupNodeEvent::Removed});
}

void SetupGroup::mirrorMoved(uint32_t from, uint32_t to) {
    const auto begin = nodes.begin();
    // The items between the two places shift by one. For A B C D, moving 0 to 2 gives B C A D, and
    // moving 3 to 1 gives A D B C.
    if (from < to)
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    else
        std::rotate(begin + to, begin + from, begin + from + 1);
    setup->raise({*this, SetupNodeEvent::Moved});
}
