#pragma once

#include <optional>
#include <vector>

#include "ecu/model/qin_item.h"

namespace quorcom {

class Region;

/// An item whose values lie in the ECU's memory. It reads and writes their raw numbers through a calibration.
class EcuObject : public QinItem {
  public:
    /// The address of the elements, and the format of their numbers.
    struct Storage {
        DataRef dataRef; ///< the first element
        bool isSigned = false;
        bool isFloating = false;      ///< only used for elements of 4 and 8 bytes
        quor::ByteOrder endianMode{}; ///< 0: the byte order of the region or the definition
        uint64_t bitMask = 0;         ///< see RawLayout
        int16_t bitShift = 0;
        uint16_t elementPadding = 0;
        bool hasStaticLayout = false;
        IndexMode indexMode = IndexMode::LastVariesFastest;
    };
    struct Flags {
        bool readOnly = false;
        bool ignoreInConversion = false;
        bool hidden = false;
        bool discrete = false;
        /// Whether the object is excluded from the `Characteristics`.
        bool excluded = false;
    };

    explicit EcuObject(Qin* definition = nullptr, String name = {}, const DataRef& dataRef = {});

    Flags flags;
    std::vector<uint32_t> profiles;
    std::vector<uint8_t> defaultValues;
    /// Limits in raw numbers. An empty number means no limit.
    ValueRange validRange, viewRange;

    const Storage& storage() const { return stored; }
    void setStorage(const Storage& storage);
    void setDataRef(const DataRef& dataRef);
    void setSigned(bool isSigned);
    /// Returns the byte order of the object, or else that of its region or its definition.
    quor::ByteOrder resolvedEndianMode() const;
    const RawLayout& layout() const { return knownLayout ? *knownLayout : makeLayout(); }
    /// Returns the type of communication codes that have the object's size, or None if there is none.
    TaggedNumber::Tag comCodeType() const;
    bool hasDefaultViewRange() const;
    virtual int getEnumerationIndex() const { return -1; }

    /// Returns all bytes of the object, from the first element to the last.
    DataRef dataRange(const ICalibration*) const;
    const Region* region() const;
    /// Returns the other objects that begin at the same address.
    std::vector<const EcuObject*> objectsAtSameAddress() const;
    /// True if `other` is a different object that has a byte in common with this one.
    bool sharesMemory(const EcuObject& other) const;
    /// True if `other` is a different object that has a bit in common with this one.
    bool overlaps(const EcuObject& other) const;

    /// Reads or writes all fields.
    virtual void serialize(QinArchive& archive);
    void serializeDataRef(QinArchive& archive);

    void accept(quor::Visitor& visitor) override;
    void setDefinition(Qin* definition) override;
    void serializeQin(QinArchive& archive) override { serialize(archive); }
    bool isInProfiles(std::span<const int> choice) const override;
    bool isHidden() const override { return flags.hidden; }
    bool ignoreInConversion() const override { return flags.ignoreInConversion; }
    uint32_t elementCount(const ICalibration* calibration) const override {
        return shape(calibration).product();
    }

    DataRef dataReference(const Dimensions&, const ICalibration*) const override;
    uint32_t dataSize(const ICalibration*) const override;
    uint16_t elementPadding() const override { return stored.elementPadding; }
    bool hasStaticLayout() const override { return stored.hasStaticLayout; }
    IndexMode indexMode() const override { return stored.indexMode; }
    uint64_t bitMask() const final { return stored.bitMask; }
    void updateLayout(const ICalibration*) override;
    TaggedNumber decodeRaw(const EcuRaw& raw) const override;
    EcuRaw encodeRaw(const TaggedNumber& raw) const override { return layout().encode(raw); }

    bool isWritable(const ICalibration*) const override { return !flags.readOnly; }
    bool isReadOnly(const ICalibration*) const override { return flags.readOnly; }
    Reading<TaggedNumber> readRaw(const Dimensions&, const ICalibration*) const override;
    TaggedNumber readReferenceRaw(const Dimensions&, const ICalibration*) const override;
    Reading<TaggedNumber> readPhysical(const Dimensions&, const ICalibration*) const override;
    Reading<String> readText(const Dimensions&, const ICalibration*) const override;
    /// The number is clamped to the raw type. Returns false for the empty number.
    bool writeRaw(const TaggedNumber& raw, const Dimensions&, ByteState, ICalibration*) const override;

    TaggedNumber::Tag rawType(const ICalibration*) const override { return layout().type(); }
    TaggedNumber toPhysical(const TaggedNumber&, const Dimensions&, const ICalibration*) const override {
        return {};
    }
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;
    bool isSigned(const ICalibration*) const override { return stored.isSigned; }
    bool isBoolean(const ICalibration*) const override;
    const Enumeration* getEnumeration(const ICalibration*) const override;
    ValueRange rawRange(const Dimensions&, const ICalibration*) const override { return layout().limits(); }
    ValueRange range(const Dimensions&, bool useLimits, const ICalibration*) const override;
    ValueRange defaultViewRange(const ICalibration*) const override;
    String rawToText(const TaggedNumber& raw, const Dimensions&, int decimals,
                     const ICalibration*) const override;
    std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                          const ICalibration*) const override;

  protected:
    void attributesChanged() override { updateLayout(nullptr); }
    bool storesOwnAttributes() const override { return true; }
    /// Returns `viewRange`, limited to the numbers that the object can hold.
    ValueRange rawViewRange() const;
    /// Reads or writes `validRange` and `viewRange`.
    void serializeBounds(QinArchive& archive);

  private:
    const RawLayout& makeLayout() const;
    TaggedNumber::Tag typeOfStorage() const;
    bool marksMissingData() const;
    bool isMissing(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const;

    Storage stored;
    mutable std::optional<RawLayout> knownLayout;
};

} // namespace quorcom
