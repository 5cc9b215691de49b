#pragma once

#include <memory>
#include <optional>

#include <boost/container/small_vector.hpp>

#include "ecu/model/qin_item.h"
#include "ecu/model/value_formatter.h"
#include "framework/base/exception.h"

namespace quorcom {

class RecursiveUserScalarException : public quor::NonFatalException {
  public:
    RecursiveUserScalarException();
};

/// A scaling that several objects can share, such as from kPa to psi. It is applied after the object's own
/// scaling. It can refer to another user scalar, which is applied next. A new user scalar is inactive: it
/// doesn't change values.
///
/// If the references are circular, the chain of user scalars ends before the first repetition.
class UserScalar : public ModelClass<UserScalar, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::UserScalar;
    static constexpr size_t longestChain = 256;

    /// The multiplier or the offset. It is a constant, or computed from the physical value of an option.
    struct Term {
        TaggedNumber constant;
        int optionIndex = -1;
        TaggedNumber optionGain = 1, optionOffset = 0;
        /// Whether the option's value multiplies the gain, or divides it.
        bool optionMultiplies = true;
    };
    struct Settings {
        Term scale{1}, offset{0};
        bool fraction = false;
        std::shared_ptr<const FunctionTable> functionTable{}; ///< if set, replaces the scale and the offset
        /// The index of an option whose value names the referenced user scalar. If it names none,
        /// `referenceIndex` is used.
        int dynamicUnitsOptionIndex = -1;
        bool rangeFromType = true;
    };
    struct LinearForm {
        TaggedNumber multiplier, offset;
    };

    explicit UserScalar(Qin* definition = nullptr, String name = {});

    quor::units::UnitID units;
    bool hidden = false;

    const Settings& settings() const { return ownSettings; }
    void setSettings(Settings settings);
    int referenceIndex() const { return reference; }
    /// Throws RecursiveUserScalarException if the reference would be circular, or the chain too long.
    void setReference(int index);
    const UserScalar* referencedScalar(const ICalibration*) const;
    /// Sets the fields that files before V3.08 contain, resets the other settings, and makes the user scalar
    /// active.
    void defineLegacy(const String& name, const String& unit, double scale, double offset, bool fraction,
                      std::shared_ptr<const FunctionTable> functionTable = {});

    /// Converts a value by this user scalar and the referenced ones, up to the first inactive one.
    virtual TaggedNumber convertForward(const TaggedNumber& value, const Dimensions&,
                                        const ICalibration*) const;
    virtual TaggedNumber convertInverse(const TaggedNumber& value, const Dimensions&,
                                        const ICalibration*) const;
    virtual bool isIncreasing(const ICalibration* calibration) const {
        return linearForm(calibration).multiplier >= 0;
    }
    /// Returns this scalar's own multiplier and offset. The multiplier is never 0.
    LinearForm effectiveConversion(const ICalibration*) const;
    /// Returns the combined multiplier and offset of this and all referenced user scalars.
    LinearForm linearForm(const ICalibration*) const;

    bool hasFormat() const { return formatter.has_value(); }
    void setFormatText(const String& text);
    /// Returns "-" if there is no format.
    String formatValue(const TaggedNumber& value) const { return formatter ? formatter->format(value) : "-"; }
    /// Returns the number of decimals in the last format of the chain, or -1 if there is no format.
    int formatDecimalPlaces(const ICalibration*) const;

    ItemKind kind() const override { return itemKind; }
    void setActive(bool isActive) override;
    void serializeQin(QinArchive& archive) override;
    void writeFixedRecord(QinArchive& archive) override;
    bool isHidden() const override { return hidden; }
    int dependencyCount(const ICalibration*) const override { return 5; }
    const MetaObject* getDependency(int index, const ICalibration*) const override;
    TaggedNumber::Tag rawType(const ICalibration*) const override { return TaggedNumber::Double; }
    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override;
    bool keepsFraction(const ICalibration*) const override;
    const FunctionTable* getFunctionTable() const override { return ownSettings.functionTable.get(); }
    RationalFunction userScalarFunction(const ICalibration*) const override;
    bool rangeFromType(const ICalibration*) const override { return ownSettings.rangeFromType; }
    /// A text that isn't a number counts as 0.
    std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                          const ICalibration*) const override;
    String formatTextFor(const ICalibration*) const override { return format; }
    quor::units::UnitID unitsFor(const ICalibration*) const override;

  protected:
    void resetCaches() const override;

  private:
    using Chain = boost::container::small_vector<const UserScalar*, 4>;

    /// Returns this user scalar and then all referenced ones.
    Chain chain(const ICalibration*) const;
    /// Returns the user scalars in the chain before the first one that isn't active.
    Chain activeChain(const ICalibration*) const;
    const UserScalar* findReferenced(const ICalibration*) const;
    LinearForm cachedConversion(const ICalibration*) const;
    /// Reads or writes the scale, the offset and the flags. Returns true if there is a function table.
    bool serializeOldNumbers(QinArchive& archive);
    void serializeOldRecord(QinArchive& archive);
    void serializeTypedRecord(QinArchive& archive);
    void serializeActive(QinArchive& archive);

    Settings ownSettings;
    int reference = -1;
    String format;
    std::optional<ValueFormatter> formatter;
    mutable std::optional<LinearForm> knownConversion;
    mutable std::optional<const UserScalar*> knownReferenced;
};

} // namespace quorcom
