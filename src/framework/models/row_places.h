#pragma once

#include <functional>
#include <type_traits>
#include <unordered_map>
#include <vector>

namespace quor {

/// Returns a function for `Model::tellMovedRows` that gives the new numbers of rows after a list was read
/// again. It finds each row by its key. Both lists must outlive the function.
template <class Row, class KeyOf>
std::function<int(int row)> placesOfRows(const std::vector<Row>& before, const std::vector<Row>& after,
                                         KeyOf keyOf) {
    using Key = std::decay_t<std::invoke_result_t<KeyOf, const Row&>>;
    return [&before, &after, keyOf, places = std::unordered_map<Key, int>()](int row) mutable {
        if (row >= int(before.size())) return row;
        if (places.empty()) {
            for (const Row& each : after) places.emplace(std::invoke(keyOf, each), int(&each - after.data()));
        }
        const auto found = places.find(std::invoke(keyOf, before[row]));
        return found == places.end() ? -1 : found->second;
    };
}

} // namespace quor
