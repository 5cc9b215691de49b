#include "ecu/calibration/region_checksum.h"

#include <numeric>

#include "ecu/calibration/region_images.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"
#include "framework/base/log.h"
#include "framework/base/tagged_number_text.h"
#include "framework/services/digests.h"

namespace quorcom {

namespace {

const char* whyNoChecksum(const Region* region) {
    if (!region) return "Invalid region index";
    if (!region->hasChecksum()) return "Region does not have a checksum";
    return region->layoutMode > Region::crcLayout ? "Checksum type not handled" : nullptr;
}

uint32_t sumOf(std::span<const uint8_t> bytes, const Region& checked) {
    const uint32_t width = checked.endRef.size;
    if (width == 1) return std::accumulate(bytes.begin(), bytes.end(), 0U);
    if (width != 2 && width != 4) return 0;
    const size_t high = checked.effectiveEndianMode() == quor::ByteOrder::Big ? 0 : 1;
    uint32_t sum = 0;
    for (size_t place = 0; place + 1 < bytes.size(); place += 2)
        sum += bytes[place + high] << 8 | bytes[place + 1 - high];
    return sum;
}

} // namespace

std::optional<uint32_t> computeRegionChecksum(const Qin& definition, const RegionImages& images,
                                              int regionIndex) {
    const Region* const checked =
        size_t(regionIndex) < images.size() ? definition.at<Region>(regionIndex) : nullptr;
    if (const char* const reason = whyNoChecksum(checked)) {
        quor::logging::Log::writeError("RegionChecksumSequence: ", reason);
        return std::nullopt;
    }
    const bool isCrc = checked->layoutMode == Region::crcLayout;
    if (isCrc && checked->endRef.size != 2) return std::nullopt;
    int first = regionIndex;
    while (first > 0 && definition.at<Region>(first - 1)->layoutMode == Region::continuedLayout) --first;
    uint32_t value = isCrc ? 0xFFFF : 0;
    for (int index = first; index <= regionIndex; ++index) {
        const Region& region = *definition.at<Region>(index);
        const std::vector<uint8_t>& bytes = images[index].data;
        const size_t size = region.regionSize - std::min(region.regionSize, region.endRef.size);
        if (bytes.size() < size) return std::nullopt;
        value = isCrc ? quor::crc16({reinterpret_cast<const char*>(bytes.data()), size}, uint16_t(value))
                      : value + sumOf({bytes.data(), size}, *checked);
    }
    return value & maskOfBytes(checked->endRef.size);
}

} // namespace quorcom
