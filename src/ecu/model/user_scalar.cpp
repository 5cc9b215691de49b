#include "ecu/model/user_scalar.h"

#include <algorithm>
#include <stdexcept>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/enumeration.h"
#include "ecu/model/option.h"
#include "ecu/model/qin.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "setup/sensors/function_table.h"

namespace quorcom {

namespace {

constexpr size_t paddedUserScalarSize = 207;

/// Exists while a user scalar reads its options. Reading an option can use other user scalars.
class OptionReading {
  public:
    explicit OptionReading(const UserScalar& scalar)
        : scalar(scalar), outer(std::exchange(innermost, this)) {}
    OptionReading(const OptionReading&) = delete;
    ~OptionReading() { innermost = outer; }

    /// True if the nested reads would never end, or are so many that the stack could overflow.
    bool isEndless() const {
        size_t depth = 0;
        for (const OptionReading* reading = outer; reading; reading = reading->outer)
            if (&reading->scalar == &scalar || ++depth == UserScalar::longestChain) return true;
        return false;
    }

  private:
    static inline thread_local const OptionReading* innermost = nullptr;

    const UserScalar& scalar;
    const OptionReading* outer;
};

/// Returns the multiplier or the offset. If there is no calibration or no such option, `neutral` is used as
/// the option's value.
TaggedNumber valueOfTerm(const UserScalar::Term& term, int neutral, const Qin* definition,
                         const ICalibration* calibration) {
    if (term.optionIndex == -1) return term.constant;
    const Option* const option = itemAt<Option>(definition, term.optionIndex);
    const TaggedNumber value = !calibration ? TaggedNumber(neutral)
                               : option     ? option->readPhysical(defaultPosition, calibration).value
                                            : TaggedNumber(double(neutral));
    if (!term.optionMultiplies)
        return (value.payload == 0 ? term.optionGain : term.optionGain / value) + term.optionOffset;
    return value * term.optionGain + term.optionOffset;
}

/// Reverses `value * multiplier + offset`. Integers stay integers only if the result is exact.
TaggedNumber unscaled(const TaggedNumber& value, const TaggedNumber& multiplier, const TaggedNumber& offset) {
    if (value >= offset) {
        const TaggedNumber quotient = (value - offset) / multiplier;
        if (quotient * multiplier + offset == value) return quotient;
    }
    return (value.toDouble() - offset.toDouble()) / multiplier.toDouble();
}

void serializeOptionTerms(QinArchive& archive, UserScalar::Settings& settings,
                          void (QinArchive::*form)(TaggedNumber&)) {
    for (UserScalar::Term* const term : {&settings.scale, &settings.offset}) {
        (archive.*form)(term->optionGain);
        (archive.*form)(term->optionOffset);
        archive.serialize(term->optionMultiplies, term->optionIndex);
    }
}

} // namespace

RecursiveUserScalarException::RecursiveUserScalarException()
    : NonFatalException(quor::translate("Cannot set a circular user scalar reference")) {}

UserScalar::UserScalar(Qin* definition, String name) : ModelClass(definition, std::move(name)) {
    MetaObject::setActive(false);
}

void UserScalar::setActive(bool isActive) {
    MetaObject::setActive(isActive);
    conversionChanged();
}

void UserScalar::setSettings(Settings settings) {
    ownSettings = std::move(settings);
    conversionChanged();
}

void UserScalar::setFormatText(const String& text) {
    format = text;
    formatter = text.empty() ? std::nullopt : std::optional(ValueFormatter(text));
}

void UserScalar::setReference(int index) {
    size_t length = 0;
    for (const UserScalar* next = itemAt<UserScalar>(definition(), index); next;
         next = next->referencedScalar(nullptr))
        if (next == this || ++length == longestChain) throw RecursiveUserScalarException();
    reference = index;
    conversionChanged();
}

void UserScalar::resetCaches() const {
    knownConversion.reset();
    knownReferenced.reset();
}

const UserScalar* UserScalar::findReferenced(const ICalibration* calibration) const {
    const Option* const option = itemAt<Option>(definition(), ownSettings.dynamicUnitsOptionIndex);
    const Enumeration* const names =
        option && calibrationOr(calibration) ? option->getEnumeration(calibration) : nullptr;
    if (names) {
        const String& name =
            names->textAt(names->indexOf(option->readRaw(defaultPosition, calibration).value));
        if (const UserScalar* const named = definition()->find<UserScalar>(name)) return named;
    }
    return itemAt<UserScalar>(definition(), reference);
}

const UserScalar* UserScalar::referencedScalar(const ICalibration* calibration) const {
    refreshCaches(calibration);
    if (!knownReferenced) knownReferenced = findReferenced(calibration);
    return *knownReferenced;
}

UserScalar::Chain UserScalar::chain(const ICalibration* calibration) const {
    Chain scalars;
    for (const UserScalar* next = this;
         next && scalars.size() < longestChain && std::ranges::count(scalars, next) == 0;
         next = next->referencedScalar(calibration))
        scalars.push_back(next);
    return scalars;
}

UserScalar::Chain UserScalar::activeChain(const ICalibration* calibration) const {
    Chain scalars = chain(calibration);
    scalars.erase(std::ranges::find_if_not(scalars, &UserScalar::isActive), scalars.end());
    return scalars;
}

UserScalar::LinearForm UserScalar::effectiveConversion(const ICalibration* calibration) const {
    const OptionReading reading(*this);
    calibration = reading.isEndless() ? nullptr : calibrationOr(calibration);
    const TaggedNumber multiplier = valueOfTerm(ownSettings.scale, 1, definition(), calibration);
    return {multiplier.payload == 0 ? 1 : multiplier,
            valueOfTerm(ownSettings.offset, 0, definition(), calibration)};
}

UserScalar::LinearForm UserScalar::cachedConversion(const ICalibration* calibration) const {
    refreshCaches(calibration);
    if (!knownConversion) knownConversion = effectiveConversion(calibration);
    return *knownConversion;
}

TaggedNumber UserScalar::convertForward(const TaggedNumber& value, const Dimensions&,
                                        const ICalibration* calibration) const {
    TaggedNumber result = value;
    for (const UserScalar* const scalar : activeChain(calibration)) {
        if (result.tag == TaggedNumber::None) break;
        if (const FunctionTable* const table = scalar->getFunctionTable()) {
            result = table->lookup(result);
        } else {
            const auto [multiplier, offset] = scalar->cachedConversion(calibration);
            result = result * multiplier + offset;
        }
    }
    return result;
}

TaggedNumber UserScalar::convertInverse(const TaggedNumber& value, const Dimensions&,
                                        const ICalibration* calibration) const {
    if (value.tag == TaggedNumber::None) return value;
    TaggedNumber result = value;
    Chain scalars = activeChain(calibration);
    std::ranges::reverse(scalars);
    for (const UserScalar* const scalar : scalars) {
        if (const FunctionTable* const table = scalar->getFunctionTable()) {
            result = table->reverseLookup(result);
        } else {
            const auto [multiplier, offset] = scalar->cachedConversion(calibration);
            result = unscaled(result, multiplier, offset);
        }
    }
    return result;
}

TaggedNumber UserScalar::toPhysical(const TaggedNumber& raw, const Dimensions& position,
                                    const ICalibration* calibration) const {
    return convertForward(raw, position, calibration);
}

TaggedNumber UserScalar::toRaw(const TaggedNumber& value, const Dimensions& position,
                               const ICalibration* calibration) const {
    return convertInverse(value, position, calibration);
}

UserScalar::LinearForm UserScalar::linearForm(const ICalibration* calibration) const {
    const RationalFunction whole = userScalarFunction(calibration);
    return {whole.numeratorGain, whole.numeratorOffset};
}

RationalFunction UserScalar::userScalarFunction(const ICalibration* calibration) const {
    RationalFunction whole;
    for (const UserScalar* const scalar : chain(calibration)) {
        const auto [multiplier, offset] = scalar->cachedConversion(calibration);
        whole = RationalFunction::linear(multiplier, offset).compose(whole);
    }
    return whole;
}

bool UserScalar::keepsFraction(const ICalibration* calibration) const {
    return chain(calibration).back()->ownSettings.fraction;
}

quor::units::UnitID UserScalar::unitsFor(const ICalibration* calibration) const {
    return chain(calibration).back()->units;
}

int UserScalar::formatDecimalPlaces(const ICalibration* calibration) const {
    int places = -1;
    for (const UserScalar* const scalar : chain(calibration))
        if (scalar->formatter) places = int(scalar->formatter->decimals());
    return places;
}

const MetaObject* UserScalar::getDependency(int index, const ICalibration* calibration) const {
    if (index < 1) return QinItem::getDependency(index, calibration);
    if (index == 1) return referencedScalar(calibration);
    if (index > 4) throw std::out_of_range("UserScalar::getDependency");
    const int options[] = {ownSettings.scale.optionIndex, ownSettings.offset.optionIndex,
                           ownSettings.dynamicUnitsOptionIndex};
    return itemAt<Option>(definition(), options[index - 2]);
}

std::optional<TaggedNumber> UserScalar::textToRaw(const String& text, const Dimensions& position,
                                                  const ICalibration* calibration) const {
    const bool isWhole = isActive() && !ownSettings.fraction && !referencedScalar(calibration);
    const TaggedNumber value = isWhole ? TaggedNumber(quor::stringToInt(text).value_or(0))
                                       : TaggedNumber(quor::stringToDouble(text).value_or(0));
    return convertInverse(value, position, calibration);
}

void UserScalar::defineLegacy(const String& name, const String& unit, double scale, double offset,
                              bool fraction, std::shared_ptr<const FunctionTable> functionTable) {
    setName(name.Left(oldNameSize - 1));
    units = {};
    units.unit = unit.Left(QinArchive::oldUnitsSize - 1);
    hidden = false;
    setSettings({.scale = {.constant = scale, .optionMultiplies = false},
                 .offset = {.constant = offset, .optionMultiplies = false},
                 .fraction = fraction,
                 .functionTable = std::move(functionTable)});
    setFormatText({});
    setReference(-1);
    setActive(true);
}

void UserScalar::serializeActive(QinArchive& archive) {
    archive.serializeThrough(isActive(), [this](bool isSet) { setActive(isSet); });
}

bool UserScalar::serializeOldNumbers(QinArchive& archive) {
    archive.serializeAsFloat(ownSettings.scale.constant);
    archive.serializeAsFloat(ownSettings.offset.constant);
    serializeActive(archive);
    bool hasTable = ownSettings.functionTable != nullptr;
    archive.serialize(ownSettings.fraction, hasTable);
    return hasTable;
}

void UserScalar::writeFixedRecord(QinArchive& archive) {
    archive.writeTerminatedText(name(), oldNameSize);
    archive.writeTerminatedText(units.unit, QinArchive::oldUnitsSize);
    if (serializeOldNumbers(archive))
        archive.serializeSharedTable(ownSettings.functionTable, &QinArchive::serializeQinBlock);
}

void UserScalar::serializeOldRecord(QinArchive& archive) {
    const size_t start = archive.position();
    serializeName(archive, oldNameSize);
    archive.serialize(units);
    const bool hasTable = serializeOldNumbers(archive);
    serializeOptionTerms(archive, ownSettings, &QinArchive::serializeAsDouble);
    archive.serialize(reference);
    archive.padOldRecord(start, paddedUserScalarSize);
    if (archive.isFrom(QinVersion::V3_27)) archive.serialize(ownSettings.dynamicUnitsOptionIndex);
    if (archive.isFrom(QinVersion::V3_29)) archive.serialize(format);
    if (hasTable) archive.serializeSharedTable(ownSettings.functionTable, &QinArchive::serializeQinBlock);
}

void UserScalar::serializeTypedRecord(QinArchive& archive) {
    serializeName(archive);
    archive.serialize(units);
    archive.serializeFull(ownSettings.scale.constant);
    archive.serializeFull(ownSettings.offset.constant);
    serializeActive(archive);
    archive.serialize(ownSettings.fraction);
    serializeOptionTerms(archive, ownSettings, &QinArchive::serializeFull);
    bool hasTable = ownSettings.functionTable != nullptr;
    archive.serialize(reference, hasTable);
    if (hasTable) archive.serializeSharedTable(ownSettings.functionTable, &QinArchive::serializeQin);
    archive.serialize(ownSettings.dynamicUnitsOptionIndex, format);
    if (!archive.isFrom(QinVersion::V3_33)) return;
    archive.serialize(hidden);
    serializeItem(archive);
}

void UserScalar::serializeQin(QinArchive& archive) {
    using enum QinVersion;
    if (archive.isFrom(V3_30))
        serializeTypedRecord(archive);
    else
        serializeOldRecord(archive);
    if (archive.isLoading()) {
        setFormatText(format);
        conversionChanged();
    }
    archive.warnOfLosses(
        {
            {V3_27, ownSettings.dynamicUnitsOptionIndex >= 0,
             "Dynamic user scalar units cannot be stored in Qin file versions < 3.27"},
            {V3_29, !format.empty(),
             "%0: Format strings cannot be stored for User Scalars in Qin file versions < 3.29"},
            {V3_33, hidden, "User Scalar Hidden flag not supported in Qin file versions < 3.33"},
            {V3_33, !attributes().empty(),
             "User Scalar Attributes not supported in Qin file versions < 3.33"},
            {V3_33, !identifier.empty(),
             "User Scalar: 'Identifier' field not supported in QIN versions prior to 3.33"},
            {V3_33, !longIdentifier.empty(),
             "User Scalar: 'LongIdentifier' field not supported in QIN versions prior to 3.33"},
            {V3_33, !displayIdentifier.empty(),
             "User Scalar: 'DisplayIdentifier' field not supported in QIN versions prior to 3.33"},
        },
        name());
}

} // namespace quorcom
