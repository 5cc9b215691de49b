#pragma once

#include <cstdint>
#include <vector>

#include "store/velmora5.h"

struct VM5_Group {};

namespace Velmora5 {

class Item;

/// The children of one TID under an item, in their order, and those that were detached from it. A group
/// without children can be detached itself, but keeps its place in memory, so that detached children can come
/// back.
class Group : public VM5_Group {
  public:
    static constexpr uint32_t mostItems = 0xFFFF;

    Group(Item& parent, uint16_t tid) : owner(parent), number(tid) {}
    ~Group();

    Item& parent() const { return owner; }
    uint16_t tid() const { return number; }
    const std::vector<Item*>& items() const { return attached; }
    const std::vector<Item*>& detachedItems() const { return detached; }
    /// The last item for an index past the end; null in an empty group.
    Item* itemAt(uint32_t index) const;
    /// -1 for an item that isn't attached here. Quick in large groups too, unless many items came or went
    /// since the last time.
    int32_t positionOf(const Item& item) const;

    /// Among the parent's groups; -1 for a detached group.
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
