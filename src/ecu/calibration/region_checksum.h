#pragma once

#include <cstdint>
#include <optional>

namespace quorcom {

class Qin;
class RegionImages;

/// Computes the checksum that a region should have: a sum of bytes or words, or a CRC-16. It includes the
/// data of the continued regions before it. Returns nothing if data is missing, or if the region has no
/// checksum. The latter is logged.
std::optional<uint32_t> computeRegionChecksum(const Qin& definition, const RegionImages& images,
                                              int regionIndex);

} // namespace quorcom
