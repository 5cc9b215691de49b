#pragma once

#include <array>
#include <optional>
#include <vector>

#include "ecu/model/ecu_object.h"
#include "ecu/model/value_conversion.h"
#include "ecu/model/value_formatter.h"

namespace quorcom {

class PinTable;

/// The kinds of ECU pins that an object's values can stand for. If several kinds apply, the first one counts.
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
    /// A flag that records contain in addition to the mask. Conversions only use the mask.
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
    /// Sets the index of the enumeration. If it isn't negative, the user scalar's index is removed.
    void setEnumerationIndex(int index);
    /// Drops cached conversions. Called for tables and maps after all items of a definition have been loaded.
    virtual void resetConversionCache() { conversionChanged(); }
    /// Returns the user scalar if it is active, otherwise null.
    const UserScalar* activeUserScalar(const ICalibration*) const;

    /// True if the combined scale of the object and its user scalar isn't negative.
    bool isIncreasing(const ICalibration*) const;
    /// `setMinimum` and `setMaximum` clamp the limit to the values that the object can hold. A minimum above
    /// all of them, or a maximum below, is ignored. The other limit is moved if the minimum would exceed the
    /// maximum.
    void setMinimum(const TaggedNumber& value);
    void setMaximum(const TaggedNumber& value);
    /// Sets the limits to everything that the object can hold.
    void resetLimits() { limits = physicalRange(nullptr); }

    // These functions convert a raw number to a value of the object's enumeration, and back. They throw
    // InternalException if there is no enumeration.

    TaggedNumber enumerationValueOf(const TaggedNumber& raw, const ICalibration*) const;
    TaggedNumber rawOfEnumerationValue(const TaggedNumber& value, const ICalibration*) const;

    /// True if the object's values select pins of this kind. This is set by an attribute, or else by the
    /// extension of the current calibration. The result is cached until `resetPinKinds` is called.
    bool isPinKind(PinKind kind) const;
    void resetPinKinds() { pinKinds = {}; }
    /// Returns the calibration's names for the pins that the object selects, or null if it doesn't select
    /// pins.
    const PinTable* pinTableFor(const ICalibration*) const;

    /// Converts a raw number to a communication code. The result is empty if no code has the size of the
    /// object.
    quor::EcuComCode comCodeOf(const TaggedNumber& raw) const;
    quor::EcuComCode readComCode(const Dimensions&, const ICalibration*) const;
    /// Returns the bytes that are named by the communication codes in all cells. The last dimension varies
    /// fastest.
    std::vector<DataRef> collectComCodeReferences(const ICalibration*) const;
    /// Returns the last result of `comCodeTargetFor`. It is preferred if several objects share the bytes of a
    /// code.
    const MetaObject* lastComCodeTarget() const { return comCodeTarget.value.get(); }

    // After loading, the limits are everything that the object can hold. Those in the record are ignored.

    void initFromFixedRecord(const FixedRecord& record);
    /// Reads or writes the function table, which follows the record if the record says so. Don't call it to
    /// store an object without a function table.
    void serializeFunctionTableTail(QinArchive& archive);
    void serializeQin(QinArchive& archive) override;
    void writeFixedRecord(QinArchive& archive) override;
    void serialize(QinArchive& archive) override;

    void accept(quor::Visitor& visitor) override;
    int dependencyCount(const ICalibration*) const override { return 3; }
    /// Returns the option that sets the name, the user scalar or the enumeration. Throws std::out_of_range
    /// for higher indexes.
    const MetaObject* getDependency(int index, const ICalibration*) const override;

    /// Returns the parameter that has exactly the code in the cell. If the last result still overlaps the
    /// code's bytes, it is returned again.
    const MetaObject* comCodeTargetFor(const Dimensions&, const ICalibration*) const override;

    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    /// The result is rounded and clamped to the raw type. Bits outside the mask are removed.
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override;
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;
    /// Without a mask, raw numbers that are rounded to the same value count as one step.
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
    /// Sets a user scalar that is used instead of the one with `userScalarIndex`, as long as it exists.
    /// Copies of the object don't have it.
    void setUserScalar(const UserScalar* scalar) override;
    TaggedNumber getScale() const override { return ownScaling.scale; }
    RationalFunction ownFunction(const ICalibration*) const override;
    RationalFunction userScalarFunction(const ICalibration*) const override;

    /// Returns the limits for an empty position, otherwise the range of the cell. If `useLimits` is false,
    /// the limits are first reset to everything that the object can hold.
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
    /// Returns the functions that convert values. Tables call them with an adjustment.
    const ValueConversion& conversionFor(const ICalibration*) const;
    void resetCaches() const override;

    /// Reads or writes the beginning of the record. Returns true if the record has a function table at its
    /// end.
    bool serializeRecord(QinArchive& archive);
    // Read or write the fields that a derived class has between the beginning of the record and the function
    // table.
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
