#include "ecu/model/address_ranges.h"

#include <algorithm>
#include <bit>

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

bool AddressRangeMap::add(const DataRef& range, uint64_t identifier) {
    return !range.isEmpty() && entriesByDigits[std::bit_width(range.size)]
                                   .insert({range.startKey(), range.endKey(), identifier})
                                   .second;
}

void AddressRangeMap::remove(const DataRef& range, uint64_t identifier) {
    entriesByDigits[std::bit_width(range.size)].erase({range.startKey(), range.endKey(), identifier});
}

std::vector<uint64_t> AddressRangeMap::query(const DataRef& range) const {
    std::vector<uint64_t> found;
    if (range.isEmpty()) return found;
    const uint64_t start = range.startKey(), end = range.endKey();
    for (size_t digits = 1; digits < entriesByDigits.size(); ++digits) {
        const auto& entries = entriesByDigits[digits];
        const uint64_t largestSize = (uint64_t(1) << digits) - 1;
        const uint64_t firstStart = start < largestSize ? 0 : start - largestSize + 1;
        for (auto entry = entries.lower_bound({firstStart, 0, 0});
             entry != entries.end() && entry->start < end; ++entry)
            if (entry->end > start) found.push_back(entry->identifier);
    }
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    return found;
}

} // namespace quorcom
