#include "ecu/model/region.h"

#include "ecu/qin/qin.h"

namespace quorcom {

bool Region::containsAddress(uint32_t address) const {
    return regionSize != 0 && address >= startRef.address && address < uint64_t(endRef.address) + endRef.size;
}

quor::ByteOrder Region::effectiveEndianMode() const {
    return endianMode == quor::ByteOrder{} && definition() ? definition()->byteOrder : endianMode;
}

DataRef Region::dataReference(const Dimensions& position, const ICalibration*) const {
    return startRef.movedBy(uint64_t(position[0]) * startRef.size);
}

} // namespace quorcom
