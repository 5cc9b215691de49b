#include "ecu/model/address_ranges.h"

#include <algorithm>
#include <set>

#include <boost/icl/interval_map.hpp>

namespace quorcom {

struct AddressRangeMap::Intervals : boost::icl::interval_map<uint64_t, std::set<uint64_t>> {
    static interval_type of(const DataRef& range) {
        return interval_type::right_open(range.startKey(), range.endKey());
    }
};

AddressRangeMap::AddressRangeMap() : intervals(std::make_unique<Intervals>()) {}

AddressRangeMap::~AddressRangeMap() = default;

void AddressRangeMap::add(const DataRef& range, uint64_t identifier) {
    if (!range.isEmpty()) intervals->add({Intervals::of(range), {identifier}});
}

std::vector<uint64_t> AddressRangeMap::query(const DataRef& range) const {
    std::vector<uint64_t> found;
    if (range.isEmpty()) return found;
    const auto [first, last] = intervals->equal_range(Intervals::of(range));
    for (auto entry = first; entry != last; ++entry)
        found.insert(found.end(), entry->second.begin(), entry->second.end());
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    return found;
}

void AddressRangeMap::clear() {
    intervals->clear();
}

} // namespace quorcom
