#pragma once

#include <cstdint>
#include <vector>

#include "store/velmora5.h"

struct VM5_Group {};

namespace Velmora5 {

class Item;

/// The children of one TID under an item, in their order, and the detached children, which can come back. A
/// group that loses its last child is detached or destroyed.
class Group : public VM5_Group {
  public:
    static constexpr uint32_t mostItems = 0xFFFF;

    Group(Item& parent, uint16_t tid) : owner(parent), number(tid) {}
    ~Group();

    Item& parent() const { return owner; }
    uint16_t tid() const { return number; }
    const std::vector<Item*>& items() const { return attached; }
    const std::vector<Item*>& detachedItems() const { return detached; }
    /// Returns the item at the index, or the last one if the index is past the end. Null in an empty group.
    Item* itemAt(uint32_t index) const;
    /// Returns the item's index, or -1 if the item isn't attached to this group.
    int32_t positionOf(const Item& item) const;

    /// The index among the parent's groups; -1 for a detached group.
    int32_t position() const;
    uint32_t move(uint32_t index);

    uint64_t hash = 0; ///< 0 while it isn't known

  private:
    friend class Item;

    void append(Item& item);
    void take(const Item& item) noexcept;
    void moveItem(const Item& item, uint32_t index);
    void itemsChanged() noexcept;

    Item& owner;
    uint16_t number;
    std::vector<Item*> attached;
    std::vector<Item*> detached;
};

} // namespace Velmora5
