#pragma once

#include "ecu/model/qin_item.h"

namespace quorcom {

/// A stretch of the ECU's memory that calibrations load, save and check as a whole. It is in use while it is
/// active.
class Region : public ModelClass<Region, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::Other;

    // The modes of layout tell how it is checked. A continued one counts for the checksum of the next.
    static constexpr uint32_t additiveLayout = 0, crcLayout = 1, continuedLayout = 2, uncheckedLayout = 3;

    using ModelClass::ModelClass;

    uint32_t regionSize = 0;
    DataRef startRef;
    DataRef endRef; ///< its last bytes, which hold its check value
    DataRef thirdRef;
    uint32_t regionType = 0;
    uint32_t layoutMode = 0;
    quor::ByteOrder endianMode{}; ///< 0: that of the definition

    /// Makes it one piece, whose last byte holds its check value.
    void set(uint32_t size, const DataRef& start, const DataRef& third, const String& name, uint8_t type);
    /// Whether calibrations hold its bytes: it is active, and of a type from 0 to 7 but 5.
    bool takesPartInCalibration() const { return isActive() && regionType <= 7 && regionType != 5; }
    /// Whether it holds what the ECU keeps only while it runs.
    bool isVolatile() const { return regionType == 5 || regionType == 8; }
    /// All its bytes.
    DataRef wholeRange() const { return {startRef.address, regionSize, startRef.extension}; }
    bool containsAddress(uint32_t address, uint16_t extension = 0) const;
    bool hasChecksum() const {
        return layoutMode != continuedLayout && layoutMode != uncheckedLayout && !endRef.isEmpty();
    }
    quor::ByteOrder effectiveEndianMode() const;

    // They throw std::domain_error for a value of more than 8 bytes.

    /// Unsigned; empty without a calibration or without data.
    TaggedNumber readCheckValue(const ICalibration*) const;
    bool writeCheckValue(const TaggedNumber& value, ByteState, ICalibration*) const;

    ItemKind kind() const override { return itemKind; }
    /// Loading one that ends before it starts throws quor::ArchiveException.
    void serializeQin(QinArchive& archive) override;
    void writeFixedRecord(QinArchive& archive) override;
    DataRef dataReference(const Dimensions& position, const ICalibration*) const override;

  private:
    RawLayout checkValueLayout() const;
    void serializeOldRecord(QinArchive& archive, String storedName);
};

} // namespace quorcom
