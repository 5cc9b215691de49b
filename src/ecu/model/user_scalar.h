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

/// A scaling that objects share, such as from kPa to psi. It follows an object's own, and may hand its result
/// on to another user scalar. While it isn't active, as at first, it changes no value.
///
/// References that lead in a circle, as files and calibrations may have them, end before the first
/// repetition.
class UserScalar : public ModelClass<UserScalar, QinItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::UserScalar;
    static constexpr size_t longestChain = 256;

    /// The multiplier or the offset: a constant, or what an option's physical value makes it.
    struct Term {
        TaggedNumber constant;
        int optionIndex = -1;
        TaggedNumber optionGain = 1, optionOffset = 0;
        bool optionMultiplies = true; ///< the gain; otherwise it divides the gain, unless it is 0
    };
    struct Settings {
        Term scale{1}, offset{0};
        bool fraction = false;
        std::shared_ptr<const FunctionTable> functionTable{}; ///< takes the place of scale and offset
        /// An enumerated option whose text names the referenced scalar, before `referenceIndex` counts.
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
    /// Throws RecursiveUserScalarException, and changes nothing, if that leads back here or too far.
    void setReference(int index);
    const UserScalar* referencedScalar(const ICalibration*) const;
    /// Makes it an active one that has no more than files before V3.08 tell.
    void defineLegacy(const String& name, const String& unit, double scale, double offset, bool fraction,
                      std::shared_ptr<const FunctionTable> functionTable = {});

    /// The empty number stays empty.
    virtual TaggedNumber convertForward(const TaggedNumber& value, const Dimensions&,
                                        const ICalibration*) const;
    virtual TaggedNumber convertInverse(const TaggedNumber& value, const Dimensions&,
                                        const ICalibration*) const;
    virtual bool isIncreasing(const ICalibration* calibration) const {
        return linearForm(calibration).multiplier >= 0;
    }
    /// Its own multiplier, which is never 0, and its own offset.
    LinearForm effectiveConversion(const ICalibration*) const;
    /// The same together with all referenced scalars.
    LinearForm linearForm(const ICalibration*) const;

    bool hasFormat() const { return formatter.has_value(); }
    void setFormatText(const String& text);
    /// "-" without a format.
    String formatValue(const TaggedNumber& value) const { return formatter ? formatter->format(value) : "-"; }
    /// Those of the last format among it and the referenced scalars; -1 without any.
    int formatDecimalPlaces(const ICalibration*) const;

    ItemKind kind() const override { return itemKind; }
    void setActive(bool isActive) override;
    /// Loading takes the reference as it is, also where it leads in a circle.
    void serializeQin(QinArchive& archive) override;
    void writeFixedRecord(QinArchive& archive) override;
    bool isHidden() const override { return hidden; }
    int dependencyCount(const ICalibration*) const override { return 5; }
    /// The option of its name, the referenced scalar, and the options of its scale, its offset and its units.
    /// Throws std::out_of_range beyond these.
    const MetaObject* getDependency(int index, const ICalibration*) const override;
    TaggedNumber::Tag rawType(const ICalibration*) const override { return TaggedNumber::Double; }
    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override;
    bool keepsFraction(const ICalibration*) const override;
    const FunctionTable* getFunctionTable() const override { return ownSettings.functionTable.get(); }
    RationalFunction userScalarFunction(const ICalibration*) const override;
    bool rangeFromType(const ICalibration*) const override { return ownSettings.rangeFromType; }
    /// What is no number counts as 0.
    std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                          const ICalibration*) const override;
    String formatTextFor(const ICalibration*) const override { return format; }
    quor::units::UnitID unitsFor(const ICalibration*) const override;

  protected:
    void resetCaches() const override;

  private:
    using Chain = boost::container::small_vector<const UserScalar*, 4>;

    /// Itself, and then all that it refers to.
    Chain chain(const ICalibration*) const;
    /// As much of that as is active.
    Chain activeChain(const ICalibration*) const;
    const UserScalar* findReferenced(const ICalibration*) const;
    LinearForm cachedConversion(const ICalibration*) const;
    /// From the scale to the flag of the function table, which it answers.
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
