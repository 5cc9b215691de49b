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
    /// `Item` is the class that all of them have, or a base of it.
    template <class Item>
    auto all() {
        return items | std::views::transform([](auto& item) -> Item& { return static_cast<Item&>(*item); });
    }
    template <class Item>
    auto all() const {
        return items |
               std::views::transform([](auto& item) -> const Item& { return static_cast<Item&>(*item); });
    }
    /// Null for an index that it hasn't.
    const QinItem* at(int index) const { return size_t(index) < items.size() ? items[index].get() : nullptr; }
    const QinItem* find(const String& name, NameSearch search) const { return names().find(name, search); }
    /// The first whose own name is exactly this.
    const QinItem* firstNamed(const String& name) const { return names().firstNamed(name); }
    /// That of the first item that `answersTo` the name, or -1.
    int firstIndexAnsweringTo(const String& name) const;

    /// Tells the item its index.
    QinItem& append(std::unique_ptr<QinItem> item);
    /// Replaces its items by clones, which belong to the given definition.
    void copyFrom(const ItemTable& other, Qin& definition);
    void deleteItems();
    /// To be called when an item's names have changed.
    void markDirty() { nameIndex.reset(); }

  private:
    const NameIndex& names() const;

    std::vector<std::unique_ptr<QinItem>> items;
    mutable std::optional<NameIndex> nameIndex;
};

} // namespace quorcom
