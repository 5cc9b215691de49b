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

/// A set of bytes in the ECU's memory. Ranges that touch or overlap are merged. Empty ranges are ignored.
class AddressRangeSet {
  public:
    AddressRangeSet();
    AddressRangeSet(AddressRangeSet&&) noexcept;
    AddressRangeSet& operator=(AddressRangeSet&&) noexcept;
    ~AddressRangeSet();

    void insert(const DataRef& range);
    void insertAll(std::span<const DataRef> ranges);
    bool overlaps(const DataRef& range) const;
    /// Returns the merged ranges in ascending order.
    std::vector<DataRef> ranges() const;

  private:
    struct Intervals;
    std::unique_ptr<Intervals> intervals;
};

/// True if the range lies completely within one of `ranges`. These have to come from
/// AddressRangeSet::ranges().
bool liesWithinOne(const DataRef& range, std::span<const DataRef> ranges);

/// Finds the ranges that overlap a given one, without testing all of them. Each range has an identifier,
/// which `query` returns.
class AddressRangeMap {
  public:
    /// Returns false if the range is empty, or has already been added with this identifier.
    bool add(const DataRef& range, uint64_t identifier);
    void remove(const DataRef& range, uint64_t identifier);
    /// Returns the identifiers of all ranges that overlap this one, in ascending order and without
    /// duplicates.
    std::vector<uint64_t> query(const DataRef& range) const;

  private:
    struct Entry {
        uint64_t start, end, identifier;
        auto operator<=>(const Entry&) const = default;
    };

    /// The ranges by the number of binary digits of their size, so that a query needn't test all of them.
    std::array<std::set<Entry>, 33> entriesByDigits;
};

} // namespace quorcom
