#pragma once

#include "ecu/model/qin_item.h"

namespace quorcom {

/// A part of the ECU's memory that calibrations load, save and check as a whole. Regions that aren't active
/// are ignored.
class Region : public ModelClass<Region, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Other;

    // Values of `layoutMode`: how the region is checked. The bytes of a continued region are included in the
    // checksum of the next region.
    static constexpr uint32_t additiveLayout = 0, crcLayout = 1, continuedLayout = 2, uncheckedLayout = 3;

    using ModelClass::ModelClass;

    uint32_t regionSize = 0;
    DataRef startRef;
    DataRef endRef; ///< its last bytes, which hold its check value
    DataRef thirdRef;
    uint32_t regionType = 0;
    uint32_t layoutMode = 0;
    quor::ByteOrder endianMode{}; ///< 0: the byte order of the definition

    /// Sets the fields of a region whose last byte is its check value.
    void set(uint32_t size, const DataRef& start, const DataRef& third, const String& name, uint8_t type);
    /// True if calibration files contain its bytes.
    bool takesPartInCalibration() const { return isActive() && regionType <= 7 && regionType != 5; }
    /// True if the ECU keeps its data only while it runs.
    bool isVolatile() const { return regionType == 5 || regionType == 8; }
    /// Returns all bytes of the region.
    DataRef wholeRange() const { return {startRef.address, regionSize, startRef.extension}; }
    bool containsAddress(uint32_t address, uint16_t extension = 0) const;
    bool hasChecksum() const {
        return layoutMode != continuedLayout && layoutMode != uncheckedLayout && !endRef.isEmpty();
    }
    quor::ByteOrder effectiveEndianMode() const;

    // These functions throw std::domain_error if the check value has more than 8 bytes.

    /// Returns the stored check value, which is empty if there is no data.
    TaggedNumber readCheckValue(const ICalibration*) const;
    bool writeCheckValue(const TaggedNumber& value, ByteState, ICalibration*) const;

    ItemKind kind() const override { return itemKind; }
    void serializeQin(QinArchive& archive) override;
    void writeFixedRecord(QinArchive& archive) override;
    DataRef dataReference(const Dimensions& position, const ICalibration*) const override;

  private:
    RawLayout checkValueLayout() const;
    void serializeOldRecord(QinArchive& archive, String storedName);
};

} // namespace quorcom
