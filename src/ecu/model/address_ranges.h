#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "ecu/model/data_ref.h"

namespace quorcom {

/// Tells who is at an address, in logarithmic time. Ranges may overlap; empty ones meet nothing.
class AddressRangeMap {
  public:
    AddressRangeMap();
    ~AddressRangeMap();

    void add(const DataRef& range, uint64_t identifier);
    /// All that share a byte with the range, ascending and each once.
    std::vector<uint64_t> query(const DataRef& range) const;
    void clear();

  private:
    struct Intervals;
    std::unique_ptr<Intervals> intervals;
};

} // namespace quorcom
