#pragma once

#include <cstdint>
#include <memory>
#include <new>
#include <unordered_map>
#include <vector>

namespace Velmora5 {

/// Finds the groups or the values of an item by their numbers. Short lists are searched, long lists get a
/// table. The list's owner calls `appended` and `removed` after each change.
template <typename Element>
class NumberIndex {
  public:
    using List = std::vector<Element*>;
    using NumberOf = uint16_t (Element::*)() const;

    Element* find(const List& list, NumberOf numberOf, uint16_t number) const {
        if (table) {
            const auto found = table->find(number);
            return found == table->end() ? nullptr : found->second;
        }
        for (Element* element : list)
            if ((element->*numberOf)() == number) return element;
        return nullptr;
    }

    void appended(const List& list, NumberOf numberOf) noexcept {
        if (!table && list.size() <= mostSearched) return;
        try {
            if (!table) table = std::make_unique<Table>();
            for (size_t at = table->size(); at < list.size(); ++at)
                table->emplace((list[at]->*numberOf)(), list[at]);
        } catch (const std::bad_alloc&) {
            table.reset(); // without a table, the list is searched
        }
    }
    void removed(uint16_t number) noexcept {
        if (table) table->erase(number);
    }

  private:
    using Table = std::unordered_map<uint16_t, Element*>;
    static constexpr size_t mostSearched = 64;

    std::unique_ptr<Table> table;
};

} // namespace Velmora5
