#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <type_traits>

#include "ecu/model/item_kind.h"

namespace quorcom {

class QinItem;

/// Visits all objects of a definition except its regions. The lists are visited in the order of ItemKind.
///
///     for (QinItem* item : ObjectIterator(qin, {ItemKind::Table, ItemKind::Map}))
///
/// `Definition` is Qin or const Qin. For a const Qin, the objects are const, too.
template <class Definition>
class ObjectIterator {
  public:
    using Item = std::conditional_t<std::is_const_v<Definition>, const QinItem, QinItem>;
    using value_type = Item*;
    using difference_type = std::ptrdiff_t;

    /// If kinds are given, visits only their lists.
    explicit ObjectIterator(Definition& definition, std::initializer_list<ItemKind> kinds = {});

    Item* operator*() const { return current; }
    ObjectIterator& operator++();
    void operator++(int) { ++*this; }
    bool operator==(std::default_sentinel_t) const { return current == nullptr; }

    ObjectIterator begin() const { return *this; }
    std::default_sentinel_t end() const { return {}; }

  private:
    Item* objectHere() const;

    Definition* definition;
    uint32_t wantedGroups = 0; ///< one bit for each group; 0 for all groups
    int group = 0;             ///< the group of a list is its ItemKind
    int index = -1;
    Item* current = nullptr;
};

} // namespace quorcom
