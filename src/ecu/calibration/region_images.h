#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "ecu/archive/data_ref.h"
#include "ecu/calibration/given_states.h"

namespace quorcom {

class Qin;

/// The bytes of one region, which are zero at first. A region that isn't active has no bytes.
struct RegionImage {
    DataRef range;
    bool isPresent = false;
    bool isLoadable = false; ///< whether files contain it
    /// The number of bytes before the checksum.
    size_t dataSize = 0;
    std::vector<uint8_t> data{};
    std::vector<uint8_t> reference{}; ///< the data as it was loaded
    std::vector<ByteState> states{};

    size_t offsetOf(uint64_t key) const { return size_t(key - range.startKey()); }
    /// Writes bytes up to the end of the region, and skips those that are locked. Returns true if a byte or a
    /// state has changed.
    bool write(size_t offset, std::span<const uint8_t> bytes, const GivenStates& given);
};

/// An image for each region of a definition, at the region's index.
class RegionImages : public std::vector<RegionImage> {
  public:
    explicit RegionImages(const Qin* definition);

    // These functions find a region by `DataRef::startKey`. If several regions overlap, only the first one
    // counts.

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
