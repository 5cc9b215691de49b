/*
 * Keeps the ordered children of one TID under an item and passes their changes on to the items
 * above. Appending, taking or moving an item ends in `itemsChanged`, which drops the cached hashes
 * that depend on the order; appending and taking also correct the parent's body length. An item's
 * `lastPosition` is only a hint, which `positionOf` tests and renews.
 */
#include "store/group.h"

#include <algorithm>

#include "store/tree_session.h"

namespace Velmora5 {

namespace {

// With [a, b, c, d], moving 1 to 3 gives [a, c, d, b], and moving 3 to 1 gives [a, d, b, c].
template <typename Element>
void moveWithin(std::vector<Element>& list, size_t from, size_t to) {
    const auto begin = list.begin();
    if (from < to)
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    else
        std::rotate(begin + to, begin + from, begin + from + 1);
}

} // namespace

Group::~Group() {
    TreeSession& session = owner.session();
    for (Item* item : attached) session.items.release(*item);
    for (Item* item : detached) session.items.release(*item);
}

Item* Group::itemAt(uint32_t index) const {
    if (attached.empty()) return nullptr;
    return index < attached.size() ? attached[index] : attached.back();
}

int32_t Group::positionOf(const Item& item) const {
    // Looks near the item's last known position first, as a group can be large.
    constexpr size_t nearby = 64;
    const size_t hint = item.lastPosition;
    for (size_t distance = 0; distance <= nearby; ++distance) {
        // With hint 2 and distance 3, `hint - distance` wraps around to a huge number, which the
        // range check skips.
        for (const size_t at : {hint - distance, hint + distance}) {
            if (at >= attached.size() || attached[at] != &item) continue;
            item.lastPosition = static_cast<uint32_t>(at);
            return static_cast<int32_t>(at);
        }
    }
    // Renews the hints of the whole group, so that the next lookups succeed at distance 0.
    for (uint32_t at = 0; at < attached.size(); ++at) attached[at]->lastPosition = at;
    const bool isHere = item.lastPosition < attached.size() && attached[item.lastPosition] == &item;
    return isHere ? static_cast<int32_t>(item.lastPosition) : -1;
}

int32_t Group::position() const {
    const auto& groups = owner.groups();
    const auto found = std::find(groups.begin(), groups.end(), this);
    return found == groups.end() ? -1 : static_cast<int32_t>(found - groups.begin());
}

uint32_t Group::move(uint32_t index) {
    const int32_t now = position();
    if (now < 0 || index >= owner.attachedGroups.size()) return VM5_ERROR_INVALID_PARAMETER;
    if (index == static_cast<uint32_t>(now)) return VM5_ERROR_NONE;
    moveWithin(owner.attachedGroups, now, index);
    owner.treeChanged();
    owner.session().index.orderChanged();
    return VM5_ERROR_NONE;
}

void Group::append(Item& item) {
    attached.push_back(&item);
    item.holder = this;
    item.detachedPosition = -1;
    item.lastPosition = static_cast<uint32_t>(attached.size() - 1);
    owner.bodyGrew(4 + item.bodyLength());
    itemsChanged();
}

// The item must be attached here, as -1 from `positionOf` would erase outside of the list. Its
// `holder` stays set, which `Item::detach` needs afterwards.
void Group::take(const Item& item) noexcept {
    attached.erase(attached.begin() + positionOf(item));
    owner.bodyGrew(-(4 + item.bodyLength()));
    itemsChanged();
}

void Group::moveItem(const Item& item, uint32_t index) {
    moveWithin(attached, positionOf(item), index);
    item.lastPosition = index;
    itemsChanged();
    owner.session().index.orderChanged();
}

void Group::itemsChanged() noexcept {
    // Must be cleared here, as `treeChanged` stops at once if the owner has no hash, while this
    // group may still have one.
    hash = 0;
    owner.treeChanged();
}

} // namespace Velmora5
