#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <type_traits>

#include "ecu/model/item_kind.h"

namespace quorcom {

class QinItem;

/// Goes through all objects of a definition but its regions: the registers, the log buffer, four fixed
/// strings, the security characters, the lists by their kinds with the data stream behind the strings, the
/// targets of log maps, which are made on the way, and the last two fixed strings.
///
///     for (QinItem* item : ObjectIterator(qin, {ItemKind::Table, ItemKind::Map}))
///
/// `Definition` is a Qin or a const Qin, whose objects are const, too.
template <class Definition>
class ObjectIterator {
  public:
    using Item = std::conditional_t<std::is_const_v<Definition>, const QinItem, QinItem>;
    using value_type = Item*;
    using difference_type = std::ptrdiff_t;

    /// Where kinds are given, only their lists are visited; for registers and the log buffer, these.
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
    uint32_t wantedGroups = 0; ///< a bit for each; none for all
    int group = 0;             ///< that of a list is its kind
    int index = -1;
    Item* current = nullptr;
};

} // namespace quorcom
