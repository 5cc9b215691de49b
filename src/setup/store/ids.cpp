/*
 * Translates between numbers and names within a family, by bisection in both directions. The
 * generated table is sorted by family and number, which serves idName directly; findId needs the
 * order by name and searches a sorted copy.
 */
#include "setup/store/ids.h"

#include <algorithm>
#include <iterator>
#include <ranges>
#include <tuple>
#include <vector>

namespace {

struct IdName {
    IdFamily family;
    uint16_t number;
    std::string_view name;
};

constexpr IdName names[] = {
#include "setup/store/id_names.inc"
};

constexpr auto byNumber = [](const IdName& id) { return std::tuple(id.family, id.number); };
constexpr auto byName = [](const IdName& id) { return std::tuple(id.family, id.name); };

// Stops the build if the generated rows are out of order, since bisection would then miss existing
// numbers without an error.
static_assert(std::ranges::is_sorted(names, {}, byNumber), "identifiers.tsv is searched by bisection");

std::vector<IdName> sortedByName() {
    std::vector<IdName> sorted(std::begin(names), std::end(names));
    std::ranges::sort(sorted, {}, byName);
    return sorted;
}

} // namespace

std::string_view idName(IdFamily family, uint16_t number) {
    const auto found = std::ranges::lower_bound(names, std::tuple(family, number), {}, byNumber);
    // lower_bound returns the next larger entry for a missing number, perhaps of another family,
    // so both parts are compared.
    const bool hasName = found != std::end(names) && found->family == family && found->number == number;
    return hasName ? found->name : std::string_view();
}

std::optional<uint16_t> findId(IdFamily family, std::string_view name) {
    // Sorted once, at the first call, and kept for later ones.
    static const std::vector<IdName> sorted = sortedByName();
    const auto found = std::ranges::lower_bound(sorted, std::tuple(family, name), {}, byName);
    if (found == sorted.end() || found->family != family || found->name != name) return std::nullopt;
    return found->number;
}
