#pragma once

#include <array>
#include <compare>
#include <cstdint>
#include <memory>
#include <set>
#include <span>
#include <vector>

#include "ecu/archive/data_ref.h"

namespace quorcom {

/// Bytes of the ECU's memory. Ranges that touch or overlap become one; empty ones count for nothing.
class AddressRangeSet {
  public:
    AddressRangeSet();
    AddressRangeSet(AddressRangeSet&&) noexcept;
    AddressRangeSet& operator=(AddressRangeSet&&) noexcept;
    ~AddressRangeSet();

    void insert(const DataRef& range);
    void insertAll(std::span<const DataRef> ranges);
    bool overlaps(const DataRef& range) const;
    /// Ascending.
    std::vector<DataRef> ranges() const;

  private:
    struct Intervals;
    std::unique_ptr<Intervals> intervals;
};

/// Whether a range that isn't empty is part of one of those that a set has given.
bool liesWithinOne(const DataRef& range, std::span<const DataRef> ranges);

/// Tells who is at an address, in logarithmic time. Any number of ranges may overlap, each takes the same
/// room; empty ones meet nothing.
class AddressRangeMap {
  public:
    /// False if it has been added already, or is empty.
    bool add(const DataRef& range, uint64_t identifier);
    /// A range as it was added.
    void remove(const DataRef& range, uint64_t identifier);
    /// All that share a byte with the range, ascending and each once.
    std::vector<uint64_t> query(const DataRef& range) const;

  private:
    struct Entry {
        uint64_t start, end, identifier;
        auto operator<=>(const Entry&) const = default;
    };

    /// Each has the ranges whose size has as many binary digits: those that reach an address begin near it.
    std::array<std::set<Entry>, 33> entriesByDigits;
};

} // namespace quorcom
