#include "ecu/model/address_ranges.h"

#include <algorithm>
#include <set>

#include <boost/icl/interval_map.hpp>
#include <boost/icl/interval_set.hpp>

namespace quorcom {

namespace {

auto intervalOf(const DataRef& range) {
    return boost::icl::interval<uint64_t>::right_open(range.startKey(), range.endKey());
}

} // namespace

struct AddressRangeSet::Intervals : boost::icl::interval_set<uint64_t> {};

AddressRangeSet::AddressRangeSet() : intervals(std::make_unique<Intervals>()) {}

AddressRangeSet::AddressRangeSet(AddressRangeSet&&) noexcept = default;

AddressRangeSet& AddressRangeSet::operator=(AddressRangeSet&&) noexcept = default;

AddressRangeSet::~AddressRangeSet() = default;

void AddressRangeSet::insert(const DataRef& range) {
    if (!range.isEmpty()) intervals->add(intervalOf(range));
}

void AddressRangeSet::insertAll(std::span<const DataRef> ranges) {
    for (const DataRef& range : ranges) insert(range);
}

bool AddressRangeSet::overlaps(const DataRef& range) const {
    return !range.isEmpty() && intervals->find(intervalOf(range)) != intervals->end();
}

std::vector<DataRef> AddressRangeSet::ranges() const {
    std::vector<DataRef> all;
    for (const auto& interval : *intervals) {
        const uint64_t size = std::min<uint64_t>(interval.upper() - interval.lower(), UINT32_MAX);
        all.push_back(DataRef::fromKey(interval.lower(), uint32_t(size)));
    }
    return all;
}

bool liesWithinOne(const DataRef& range, std::span<const DataRef> ranges) {
    const auto behind = std::ranges::upper_bound(ranges, range.startKey(), {}, &DataRef::startKey);
    return !range.isEmpty() && behind != ranges.begin() && range.endKey() <= std::prev(behind)->endKey();
}

struct AddressRangeMap::Intervals : boost::icl::interval_map<uint64_t, std::set<uint64_t>> {};

AddressRangeMap::AddressRangeMap() : intervals(std::make_unique<Intervals>()) {}

AddressRangeMap::~AddressRangeMap() = default;

void AddressRangeMap::add(const DataRef& range, uint64_t identifier) {
    if (!range.isEmpty()) intervals->add({intervalOf(range), {identifier}});
}

void AddressRangeMap::remove(const DataRef& range, uint64_t identifier) {
    if (!range.isEmpty()) intervals->subtract({intervalOf(range), {identifier}});
}

std::vector<uint64_t> AddressRangeMap::query(const DataRef& range) const {
    std::vector<uint64_t> found;
    if (range.isEmpty()) return found;
    const auto [first, last] = intervals->equal_range(intervalOf(range));
    for (auto entry = first; entry != last; ++entry)
        found.insert(found.end(), entry->second.begin(), entry->second.end());
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    return found;
}

} // namespace quorcom
