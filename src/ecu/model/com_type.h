#pragma once

#include <array>
#include <optional>
#include <vector>

#include "ecu/model/ecu_object.h"
#include "ecu/model/value_conversion.h"
#include "ecu/model/value_formatter.h"

namespace quorcom {

class PinTable;

/// What pins of the ECU an object's values may name, in the order in which that is asked.
enum class PinKind { SwitchInput, PwmSelect, OutputPin, A2dInput };

/// An object whose raw numbers stand for physical values: they are scaled, pass a user scalar, and are
/// rounded unless they keep their fraction. The base of options, parameters, tables and maps.
class ComType : public EcuObject {
  public:
    /// What files before V3.09 tell of one.
    struct FixedRecord {
        String name{}, units{};
        DataRef dataRef{};
        float scale = 1; ///< 0 counts as 1
        float offset = 0;
        bool readOnly = false, hasBitmask = false, isSigned = false, fraction = false;
        DisplayBase displayBase = DisplayBase::Decimal;
        uint64_t bitMask = 0; ///< counts only with `hasBitmask`
        int16_t userScalarIndex = -1;
        bool reciprocal = false;
        int16_t enumerationIndex = -1;
        String formatText{};
        bool comCode = false;
    };

    using EcuObject::EcuObject;

    quor::units::UnitID units;
    DisplayBase displayBase = DisplayBase::Decimal;
    /// What records say beside the mask. Only the mask itself counts for values.
    bool hasBitmask = false;

    const Scaling& scaling() const { return ownScaling; }
    void setScaling(Scaling scaling);
    double scaleValue() const { return scaleAsDouble; }
    double offsetValue() const { return offsetAsDouble; }
    /// Makes its raw numbers the communication codes of other objects.
    void setComCode(bool isComCode);
    const String& formatText() const { return format; }
    void setFormatText(const String& text);
    /// Null without a format text.
    const ValueFormatter* displayFormatter() const { return formatter ? &*formatter : nullptr; }

    // Indexes have 16 bits here; a negative one is kept as -1.

    int userScalarIndex() const { return scalarIndex; }
    void setUserScalarIndex(int index);
    /// An enumeration ends the link to a user scalar by index.
    void setEnumerationIndex(int index);
    /// The definition calls it when all its items are loaded.
    virtual void resetConversionCache() { conversionChanged(); }
    /// Its user scalar, if that is enabled.
    const UserScalar* activeUserScalar(const ICalibration*) const;

    /// Whether physical values grow with raw ones.
    bool isIncreasing(const ICalibration*) const;
    /// Limits beyond what it can hold are moved there; a minimum above that, or a maximum below, is ignored.
    /// Each takes the other along.
    void setMinimum(const TaggedNumber& value);
    void setMaximum(const TaggedNumber& value);

    // What its enumeration has for a raw number, and back. They throw InternalException without one.

    TaggedNumber enumerationValueOf(const TaggedNumber& raw, const ICalibration*) const;
    TaggedNumber rawOfEnumerationValue(const TaggedNumber& value, const ICalibration*) const;

    /// An attribute tells, or else the current calibration's extension. The answer stays until it is reset.
    bool isPinKind(PinKind kind) const;
    void resetPinKinds() { pinKinds = {}; }
    /// The calibration's names for the pins that it selects, or null.
    const PinTable* pinTableFor(const ICalibration*) const;

    /// A raw number as a code of its own size; the empty code where there is none of that size.
    quor::EcuComCode comCodeOf(const TaggedNumber& raw) const;
    quor::EcuComCode readComCode(const Dimensions&, const ICalibration*) const;
    /// The bytes that the codes in its cells name, the last dimension varying fastest.
    std::vector<DataRef> collectComCodeReferences(const ICalibration*) const;
    /// What `comCodeTargetFor` answered last. It is preferred among objects that share a code's bytes.
    const MetaObject* lastComCodeTarget() const { return comCodeTarget.value.get(); }

    // After loading, its limits are all that it can hold, whatever the record says.

    void initFromFixedRecord(const FixedRecord& record);
    /// The function table that follows a record which says so. Storing needs one.
    void serializeFunctionTableTail(QinArchive& archive);
    void serializeQin(QinArchive& archive) override;
    void writeFixedRecord(QinArchive& archive) override;
    void serialize(QinArchive& archive) override;

    void accept(quor::Visitor& visitor) override;
    int dependencyCount(const ICalibration*) const override { return 3; }
    /// The option of its name, its user scalar and its enumeration. Throws std::out_of_range beyond these.
    const MetaObject* getDependency(int index, const ICalibration*) const override;

    /// The parameter that has exactly the cell's code, unless the last answer still has some of its bytes.
    const MetaObject* comCodeTargetFor(const Dimensions&, const ICalibration*) const override;

    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    /// Rounded and held within the raw type; bits beyond its mask are dropped.
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override;
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;
    /// Raw numbers that have the same physical value count as one step.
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
    /// Goes before the one of its index, for as long as it lives. Copies don't have it.
    void setUserScalar(const UserScalar* scalar) override;
    TaggedNumber getScale() const override { return ownScaling.scale; }
    RationalFunction ownFunction(const ICalibration*) const override;
    RationalFunction userScalarFunction(const ICalibration*) const override;

    /// For the whole object, and without `useLimits`, it also makes all that it can hold its limits.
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
    /// For heirs that convert with an adjustment.
    const ValueConversion& conversionFor(const ICalibration*) const;
    void resetCaches() const override;

    /// The beginning of its record. Answers whether a function table follows that.
    bool serializeRecord(QinArchive& archive);
    // What a class has between that beginning and the function table.
    virtual void serializeOwnFields(QinArchive&) {}
    virtual void writeOwnFixedFields(QinArchive& archive);

  private:
    struct KnownViewRange {
        ValueRange raw, physical;
    };

    ValueRange physicalRange(const ICalibration*) const;
    TaggedNumber stepToDistinct(const TaggedNumber& value, int steps, const Dimensions&,
                                const ICalibration*) const;
    /// From its address to its limits. Answers whether it has a function table.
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
