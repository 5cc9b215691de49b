/*
 * Keeps records in a `Room` and notes in `filled` which of them exist. Reads stop where
 * `available` finds the first gap, and writes extend or join the noted ranges.
 */
#include "logdata/channels/sample_cache.h"

#include <algorithm>

namespace qtr {

void SampleCacheBase::reserve(uint64_t count) {
    clear();
    // The limit keeps the product from wrapping to a small size.
    room = SampleStore::ofProgram().reserve(std::min(count, UINT64_MAX / recordSize) * recordSize);
}

void SampleCacheBase::clear() {
    filled.clear();
    room = {};
}

uint64_t SampleCacheBase::available(uint64_t index) const {
    const auto next = filled.upper_bound(index);
    // With range 0 to 10, index 4 gives 6, and index 12 gives 0.
    return next == filled.begin() ? 0 : std::max(std::prev(next)->second, index) - index;
}

size_t SampleCacheBase::readRecords(uint64_t index, void* records, size_t count) const {
    count = std::min(count, available(index));
    if (count != 0) room.read(index * recordSize, records, count * recordSize);
    return count;
}

void SampleCacheBase::writeRecords(uint64_t index, const void* records, size_t count) {
    if (count == 0) return;
    room.write(index * recordSize, records, count * recordSize);
    // Comes after the write, so that a failed one isn't noted.
    noteFilled(index, index + count);
}

// With ranges 0 to 10 and 20 to 30, adding 10 to 20 leaves one range, 0 to 30.
void SampleCacheBase::noteFilled(uint64_t first, uint64_t end) {
    auto next = filled.upper_bound(first);
    const bool extends = next != filled.begin() && std::prev(next)->second >= first;
    uint64_t& ownEnd = (extends ? std::prev(next) : filled.emplace_hint(next, first, end))->second;
    ownEnd = std::max(ownEnd, end);
    for (; next != filled.end() && next->first <= ownEnd; next = filled.erase(next))
        ownEnd = std::max(ownEnd, next->second);
}

} // namespace qtr
