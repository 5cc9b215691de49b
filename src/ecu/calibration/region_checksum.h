#pragma once

#include <cstdint>
#include <optional>

namespace quorcom {

class Qin;
class RegionImages;

/// What a region's checksum should be: a sum of bytes or words, or a CRC-16, over its data and that of the
/// continued regions before it. Nothing where it has none, which is logged, and where data are lacking.
std::optional<uint32_t> computeRegionChecksum(const Qin& definition, const RegionImages& images,
                                              int regionIndex);

} // namespace quorcom
