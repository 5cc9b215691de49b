/*
 * Holds one byte image per region and finds images by address key. The constructor sizes the
 * buffers from the definition, write() changes data and states together, and the lookups scan in
 * region order.
 */
#include "ecu/calibration/region_images.h"

#include "ecu/model/qin.h"
#include "ecu/model/region.h"

namespace quorcom {

bool RegionImage::write(size_t offset, std::span<const uint8_t> bytes, const GivenStates& given) {
    bool isChanged = false;
    // Bytes past the end are dropped: 4 bytes at offset 6 of an 8-byte region write 2.
    for (size_t place = 0; place < bytes.size() && offset + place < data.size(); ++place) {
        ByteState& state = states[offset + place];
        if (state & lockedState) continue;
        isChanged |= std::exchange(data[offset + place], bytes[place]) != bytes[place];
        // The data is already written here; keepState leaves just the state alone.
        if (given[place] == keepState || given[place] == state) continue;
        const ByteState next = given[place] & ~staleState;
        isChanged |= std::exchange(state, next) != next;
    }
    return isChanged;
}

RegionImages::RegionImages(const Qin* definition) {
    if (!definition) return;
    for (const Region& region : definition->items<Region>()) {
        RegionImage& image =
            emplace_back(region.wholeRange(), region.isActive(), region.takesPartInCalibration());
        const size_t size = region.isActive() ? region.regionSize : 0;
        // Three separate buffers of equal size, so one offset fits them all.
        image.data = image.reference = image.states = std::vector<uint8_t>(size);
        // The minimum prevents unsigned wrap-around: an inactive region with a 4-byte checksum
        // gives 0 - 0.
        image.dataSize = size - std::min<size_t>(size, region.hasChecksum() ? region.endRef.size : 0);
    }
}

const RegionImage* RegionImages::regionAt(uint64_t key) const {
    // The end key is exclusive, so adjacent regions don't both match.
    for (const RegionImage& image : *this)
        if (image.range.hasAddress() && key >= image.range.startKey() && key < image.range.endKey())
            return &image;
    return nullptr;
}

const RegionImage* RegionImages::presentAt(uint64_t key) const {
    const RegionImage* const image = regionAt(key);
    return image && image->isPresent ? image : nullptr;
}

const RegionImage* RegionImages::loadableAt(uint64_t key) const {
    const RegionImage* const image = regionAt(key);
    return image && image->isLoadable ? image : nullptr;
}

} // namespace quorcom
