#pragma once

#include <memory>
#include <optional>
#include <ranges>
#include <vector>

#include "ecu/model/name_index.h"
#include "ecu/model/qin_item.h"

namespace quorcom {

/// Owns a definition's items of one kind, and finds them by index and by name.
class ItemTable {
  public:
    int count() const { return int(items.size()); }
    /// Returns all items. `Item` has to be the class of all of them, or one of its bases.
    template <class Item>
    auto all() {
        return items | std::views::transform([](auto& item) -> Item& { return static_cast<Item&>(*item); });
    }
    template <class Item>
    auto all() const {
        return items |
               std::views::transform([](auto& item) -> const Item& { return static_cast<Item&>(*item); });
    }
    /// Returns null if there is no item with this index.
    const QinItem* at(int index) const { return size_t(index) < items.size() ? items[index].get() : nullptr; }
    const QinItem* find(const String& name, NameSearch search) const { return names().find(name, search); }
    /// Returns the first item whose own name is exactly this one.
    const QinItem* firstNamed(const String& name) const { return names().firstNamed(name); }
    /// Returns the index of the first item that `answersTo` the name, or -1.
    int firstIndexAnsweringTo(const String& name) const;

    /// Adds an item at the end, and sets its index.
    QinItem& append(std::unique_ptr<QinItem> item);
    /// Replaces all items by clones of the other table's items. They belong to the given definition.
    void copyFrom(const ItemTable& other, Qin& definition);
    void deleteItems();
    /// Call after the names of an item have changed.
    void markDirty() { nameIndex.reset(); }

  private:
    const NameIndex& names() const;

    std::vector<std::unique_ptr<QinItem>> items;
    mutable std::optional<NameIndex> nameIndex;
};

} // namespace quorcom
