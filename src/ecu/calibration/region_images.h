#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "ecu/archive/data_ref.h"
#include "ecu/calibration/given_states.h"

namespace quorcom {

class Qin;

/// The bytes of one region, all zero at first. One that isn't active has none.
struct RegionImage {
    DataRef range;
    bool isPresent = false;
    bool isLoadable = false; ///< whether files hold it
    /// How many of its first bytes are data, and no checksum.
    size_t dataSize = 0;
    std::vector<uint8_t> data{};
    std::vector<uint8_t> reference{}; ///< as they were loaded
    std::vector<ByteState> states{};

    size_t offsetOf(uint64_t key) const { return size_t(key - range.startKey()); }
    /// As many as it has room for, but none that is locked. Answers whether a byte or a state changed.
    bool write(size_t offset, std::span<const uint8_t> bytes, const GivenStates& given);
};

/// An image for each region of a definition, at the region's index.
class RegionImages : public std::vector<RegionImage> {
  public:
    explicit RegionImages(const Qin* definition);

    // By `DataRef::startKey`. Of regions that overlap, only the first counts.

    const RegionImage* regionAt(uint64_t key) const;
    RegionImage* presentAt(uint64_t key) {
        return const_cast<RegionImage*>(std::as_const(*this).presentAt(key));
    }
    const RegionImage* presentAt(uint64_t key) const;
    RegionImage* loadableAt(uint64_t key) {
        return const_cast<RegionImage*>(std::as_const(*this).loadableAt(key));
    }
    const RegionImage* loadableAt(uint64_t key) const;
};

} // namespace quorcom
