#include "ecu/model/region.h"

#include "ecu/archive/qin_archive.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/qin.h"
#include "framework/serial/archive/archive_errors.h"

namespace quorcom {

bool Region::containsAddress(uint32_t address, uint16_t extension) const {
    return regionSize != 0 && extension == startRef.extension && address >= startRef.address &&
           address < uint64_t(endRef.address) + endRef.size;
}

quor::ByteOrder Region::effectiveEndianMode() const {
    return endianMode == quor::ByteOrder{} && definition() ? definition()->byteOrder : endianMode;
}

DataRef Region::dataReference(const Dimensions& position, const ICalibration*) const {
    return startRef.movedBy(uint64_t(position[0]) * startRef.size);
}

void Region::set(uint32_t size, const DataRef& start, const DataRef& third, const String& name,
                 uint8_t type) {
    regionSize = size;
    setName(name);
    startRef = {start.address, 1, start.extension};
    endRef = {start.address + size - 1, 1, start.extension};
    thirdRef = third;
    regionType = type;
    layoutMode = 0;
}

RawLayout Region::checkValueLayout() const {
    return {TaggedNumber::Tag(EcuRaw(0, endRef.size).size), effectiveEndianMode()};
}

TaggedNumber Region::readCheckValue(const ICalibration* calibration) const {
    const RawLayout layout = checkValueLayout();
    calibration = calibrationOr(calibration);
    const EcuRaw raw = calibration && !endRef.isEmpty() ? calibration->readRaw(endRef).value : EcuRaw();
    return raw.size == 0 ? TaggedNumber() : layout.decode(raw);
}

bool Region::writeCheckValue(const TaggedNumber& value, ByteState state, ICalibration* calibration) const {
    const EcuRaw raw = checkValueLayout().encode(value);
    calibration = calibrationOr(calibration);
    return calibration && !endRef.isEmpty() && calibration->writeRawMasked(endRef, raw, {}, state);
}

void Region::serializeOldRecord(QinArchive& archive, String storedName) {
    archive.warnOfLosses({{QinVersion::V3_19, regionSize > UINT16_MAX,
                           "%0: Region size cannot be stored in Qin file versions < 3.19"}},
                         name());
    auto size = uint16_t(regionSize);
    auto type = uint8_t(regionType);
    archive.serialize(size);
    archive.serializeLegacyText(storedName, oldNameSize);
    archive.serialize(startRef, thirdRef, type);
    if (archive.isStoring()) return;
    const DataRef start = startRef;
    set(size, start, thirdRef, storedName, type);
    startRef = start;
}

void Region::writeFixedRecord(QinArchive& archive) {
    serializeOldRecord(archive, name().Left(oldNameSize - 1));
}

void Region::serializeQin(QinArchive& archive) {
    using enum QinVersion;
    archive.warnOfLosses({
        {V3_32, endianMode != quor::ByteOrder{},
         "Per-region endian mode is not supported in pre v3.32 QIN files"},
        {V3_25, layoutMode == continuedLayout, "Can't have discontinuous regions in pre v3.25 QIN files"},
    });
    if (!archive.isFrom(V3_19)) return serializeOldRecord(archive, name());
    serializeName(archive);
    archive.serialize(startRef, endRef, thirdRef, regionType, layoutMode);
    if (archive.isFrom(V3_32)) archive.serializeAs<uint32_t>(endianMode);
    if (archive.isStoring()) return;
    // An empty region ends just before it starts.
    const bool isEmpty = uint32_t(endRef.address + endRef.size) == startRef.address;
    const int64_t size = isEmpty ? 0 : int64_t(endRef.address) + endRef.size - startRef.address;
    if (!std::in_range<uint32_t>(size))
        throw quor::ArchiveException(quor::translate("Archive appears to be corrupted"));
    regionSize = uint32_t(size);
}

} // namespace quorcom
