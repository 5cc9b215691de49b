#pragma once

#include <array>
#include <optional>
#include <vector>

#include "ecu/model/ecu_object.h"
#include "ecu/model/value_conversion.h"
#include "ecu/model/value_formatter.h"

namespace quorcom {

class PinTable;

/// The kinds of ECU pins that an object's values can stand for.
enum class PinKind { SwitchInput, PwmSelect, OutputPin, A2dInput };

/// An object whose raw numbers are converted to physical values. They are scaled, converted by the user
/// scalar if there is one, and rounded unless the object keeps fractions. The base of options, parameters,
/// tables and maps.
class ComType : public EcuObject {
  public:
    /// The fields of an object in files before V3.09.
    struct FixedRecord {
        String name{}, units{};
        DataRef dataRef{};
        float scale = 1; ///< 0 means 1
        float offset = 0;
        bool readOnly = false, hasBitmask = false, isSigned = false, fraction = false;
        DisplayBase displayBase = DisplayBase::Decimal;
        uint64_t bitMask = 0; ///< only used with `hasBitmask`
        int16_t userScalarIndex = -1;
        bool reciprocal = false;
        int16_t enumerationIndex = -1;
        String formatText{};
        bool comCode = false;
    };

    using EcuObject::EcuObject;

    quor::units::UnitID units;
    DisplayBase displayBase = DisplayBase::Decimal;
    /// Only used in files. Conversions use the mask.
    bool hasBitmask = false;

    const Scaling& scaling() const { return ownScaling; }
    void setScaling(Scaling scaling);
    double scaleValue() const { return scaleAsDouble; }
    double offsetValue() const { return offsetAsDouble; }
    /// Sets whether the raw numbers are communication codes of other objects.
    void setComCode(bool isComCode);
    const String& formatText() const { return format; }
    void setFormatText(const String& text);
    /// Returns null if there is no format text.
    const ValueFormatter* displayFormatter() const { return formatter ? &*formatter : nullptr; }

    // Indexes are stored in 16 bits. Negative ones become -1.

    int userScalarIndex() const { return scalarIndex; }
    void setUserScalarIndex(int index);
    /// Sets the index of the enumeration. An enumeration replaces the user scalar.
    void setEnumerationIndex(int index);
    virtual void resetConversionCache() { conversionChanged(); }
    /// Returns the user scalar if it is active, otherwise null.
    const UserScalar* activeUserScalar(const ICalibration*) const;

    /// True if the combined scale of the object and its user scalar isn't negative.
    bool isIncreasing(const ICalibration*) const;
    /// `setMinimum` and `setMaximum` keep the limits within the values that the object can hold. They move
    /// the other limit if necessary.
    void setMinimum(const TaggedNumber& value);
    void setMaximum(const TaggedNumber& value);
    /// Sets the limits to everything that the object can hold.
    void resetLimits() { limits = physicalRange(nullptr); }

    // These functions convert a raw number to a value of the object's enumeration, and back. They throw
    // InternalException if there is no enumeration.

    TaggedNumber enumerationValueOf(const TaggedNumber& raw, const ICalibration*) const;
    TaggedNumber rawOfEnumerationValue(const TaggedNumber& value, const ICalibration*) const;

    /// True if the object's values select pins of this kind. The result is cached until `resetPinKinds` is
    /// called.
    bool isPinKind(PinKind kind) const;
    void resetPinKinds() { pinKinds = {}; }
    /// Returns the names of the pins that the object selects, or null if it doesn't select pins.
    const PinTable* pinTableFor(const ICalibration*) const;

    /// Converts a raw number to a communication code. The result is empty if no code has the size of the
    /// object.
    quor::EcuComCode comCodeOf(const TaggedNumber& raw) const;
    quor::EcuComCode readComCode(const Dimensions&, const ICalibration*) const;
    /// Returns the bytes that are named by the communication codes in all cells.
    std::vector<DataRef> collectComCodeReferences(const ICalibration*) const;
    /// Returns the last result of `comCodeTargetFor`.
    const MetaObject* lastComCodeTarget() const { return comCodeTarget.value.get(); }

    // Loading ignores the limits in the record.

    void initFromFixedRecord(const FixedRecord& record);
    /// Reads or writes the function table after the record. Call this only if there is one.
    void serializeFunctionTableTail(QinArchive& archive);
    void serializeQin(QinArchive& archive) override;
    void writeFixedRecord(QinArchive& archive) override;
    void serialize(QinArchive& archive) override;

    void accept(quor::Visitor& visitor) override;
    int dependencyCount(const ICalibration*) const override { return 3; }
    const MetaObject* getDependency(int index, const ICalibration*) const override;

    const MetaObject* comCodeTargetFor(const Dimensions&, const ICalibration*) const override;

    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    /// The result is rounded and clamped to the raw type. Bits outside the mask are removed.
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override;
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;
    TaggedNumber step(const TaggedNumber& value, int steps, const Dimensions&,
                      const ICalibration*) const override;
    TaggedNumber resolution(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    bool isComCode(const ICalibration*) const override { return comCode; }
    bool isReciprocal() const override { return ownScaling.reciprocal; }
    bool keepsFraction(const ICalibration*) const override;
    int getEnumerationIndex() const override { return enumerationIndex; }
    const FunctionTable* getFunctionTable() const override { return ownScaling.functionTable.get(); }
    const UserScalar* getUserScalar(const ICalibration*) const override;
    const UserScalar* explicitUserScalarObject() const override;
    /// Sets a user scalar that is used instead of the one with `userScalarIndex`.
    void setUserScalar(const UserScalar* scalar) override;
    TaggedNumber getScale() const override { return ownScaling.scale; }
    RationalFunction ownFunction(const ICalibration*) const override;
    RationalFunction userScalarFunction(const ICalibration*) const override;

    /// Returns the range of a cell. For an empty position, returns the limits, and resets them first if
    /// `useLimits` is false.
    ValueRange range(const Dimensions&, bool useLimits, const ICalibration*) const override;
    TaggedNumber physicalMinimum(const ICalibration* calibration) const override {
        return physicalRange(calibration).minimum;
    }
    TaggedNumber physicalMaximum(const ICalibration* calibration) const override {
        return physicalRange(calibration).maximum;
    }
    ValueRange defaultViewRange(const ICalibration*) const override;
    bool rangeFromType(const ICalibration*) const override;

    String rawToText(const TaggedNumber& raw, const Dimensions&, int decimals,
                     const ICalibration*) const override;
    std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                          const ICalibration*) const override;
    String physicalToText(const TaggedNumber& value, const Dimensions&, int decimals,
                          const ICalibration*) const override;
    int decimals(const ICalibration*) const override;
    String widestText(int decimals, const ICalibration*) const override;
    String formatTextFor(const ICalibration*) const override;
    quor::units::UnitID unitsFor(const ICalibration*) const override;

  protected:
    /// Returns the functions that convert values.
    const ValueConversion& conversionFor(const ICalibration*) const;
    void resetCaches() const override;

    /// Reads or writes the beginning of the record. Returns true if the record has a function table at its
    /// end.
    bool serializeRecord(QinArchive& archive);
    // These read or write the fields that a derived class adds.
    virtual void serializeOwnFields(QinArchive&) {}
    virtual void writeOwnFixedFields(QinArchive& archive);

  private:
    struct KnownViewRange {
        ValueRange raw, physical;
    };

    ValueRange physicalRange(const ICalibration*) const;
    TaggedNumber stepToDistinct(const TaggedNumber& value, int steps, const Dimensions&,
                                const ICalibration*) const;
    /// Reads or writes the fields from the address to the limits. Returns true if there is a function table.
    bool serializeNumbers(QinArchive& archive, Storage& layout);
    void serializeLaterFields(QinArchive& archive, Storage& layout);
    void afterOldRecord(Storage layout);
    void afterArchiveLoad(const Storage& layout);

    Scaling ownScaling;
    double scaleAsDouble = 1, offsetAsDouble = 0;
    mutable ValueRange limits{0.0, 1.0};
    int16_t scalarIndex = -1, enumerationIndex = -1;
    Uncopied<std::optional<quor::GuardedPtr<const MetaObject>>> explicitScalar;
    bool comCode = false;
    mutable Uncopied<quor::GuardedPtr<const MetaObject>> comCodeTarget;
    String format;
    std::optional<ValueFormatter> formatter;
    mutable ValueConversion conversion;
    mutable std::optional<KnownViewRange> knownViewRange;
    mutable std::array<std::optional<bool>, 4> pinKinds;
};

} // namespace quorcom
