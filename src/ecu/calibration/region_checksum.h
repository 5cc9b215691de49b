#pragma once

#include <cstdint>
#include <optional>

namespace quorcom {

class Qin;
class RegionImages;

/// Computes the checksum that a region should have. The data of the regions that this one continues is
/// included. Returns nothing if data is missing, or if the region has no checksum.
std::optional<uint32_t> computeRegionChecksum(const Qin& definition, const RegionImages& images,
                                              int regionIndex);

} // namespace quorcom
