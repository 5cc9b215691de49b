#include "ecu/model/com_type.h"

#include <algorithm>
#include <climits>
#include <stdexcept>

#include "ecu/model/enumeration.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "ecu/model/user_scalar.h"
#include "ecu/model/value_text.h"
#include "framework/base/numbers.h"

namespace quorcom {

namespace {

/// The attributes of objects that select pins, in the order of PinKind.
constexpr const char* pinAttributes[] = {"swt_in", "pwm_sel", "out_pin", "a2d_in"};
constexpr int mostRawSteps = 65536;

int16_t linkIndex(int index) {
    return std::max<int16_t>(int16_t(index), -1);
}

bool isSameNumber(const TaggedNumber& left, const TaggedNumber& right) {
    return left.tag == right.tag && left.payload == right.payload;
}

} // namespace

void ComType::accept(quor::Visitor& visitor) {
    if (!quor::tryVisit(visitor, *this)) EcuObject::accept(visitor);
}

void ComType::setScaling(Scaling scaling) {
    ownScaling = std::move(scaling);
    scaleAsDouble = ownScaling.scale.toDouble();
    offsetAsDouble = ownScaling.offset.toDouble();
    conversionChanged();
}

void ComType::setComCode(bool isComCode) {
    comCode = isComCode;
    updateLayout(nullptr);
}

void ComType::setFormatText(const String& text) {
    format = text;
    formatter = text.empty() ? std::nullopt : std::optional(ValueFormatter(text));
}

void ComType::setUserScalarIndex(int index) {
    scalarIndex = linkIndex(index);
    conversionChanged();
}

void ComType::setEnumerationIndex(int index) {
    enumerationIndex = linkIndex(index);
    if (enumerationIndex >= 0) scalarIndex = -1;
    conversionChanged();
}

void ComType::setUserScalar(const UserScalar* scalar) {
    explicitScalar.value.emplace(scalar);
    conversionChanged();
}

const UserScalar* ComType::explicitUserScalarObject() const {
    return explicitScalar.value ? static_cast<const UserScalar*>(explicitScalar.value->get()) : nullptr;
}

const UserScalar* ComType::getUserScalar(const ICalibration*) const {
    const UserScalar* const linked = explicitUserScalarObject();
    return linked ? linked : itemAt<UserScalar>(definition(), scalarIndex);
}

const UserScalar* ComType::activeUserScalar(const ICalibration* calibration) const {
    const UserScalar* const scalar = getUserScalar(calibration);
    return scalar && scalar->isActive() ? scalar : nullptr;
}

const MetaObject* ComType::getDependency(int index, const ICalibration* calibration) const {
    if (index < 1) return EcuObject::getDependency(index, calibration);
    if (index == 1) return getUserScalar(calibration);
    if (index == 2) return getEnumeration(calibration);
    throw std::out_of_range("ComType::getDependency");
}

bool ComType::isPinKind(PinKind kind) const {
    std::optional<bool>& known = pinKinds[size_t(kind)];
    if (known) return *known;
    const String name = pinAttributes[size_t(kind)];
    if (hasAttribute(name))
        known = quor::stringToBool(attribute(name)).value_or(false);
    else
        known = currentCalibration() && currentCalibration()->extensionNamesPin(kind, *this);
    return *known;
}

const PinTable* ComType::pinTableFor(const ICalibration* calibration) const {
    calibration = calibrationOr(calibration);
    if (!calibration) return nullptr;
    for (const PinKind kind :
         {PinKind::SwitchInput, PinKind::PwmSelect, PinKind::OutputPin, PinKind::A2dInput})
        if (isPinKind(kind)) return calibration->pinTable(kind);
    return nullptr;
}

quor::EcuComCode ComType::comCodeOf(const TaggedNumber& raw) const {
    const TaggedNumber::Tag type = comCodeType();
    if (type == TaggedNumber::None) return {};
    return TaggedNumber(raw.isFloating() ? uint64_t(raw.toInt64()) : raw.payload, type).toComCode();
}

quor::EcuComCode ComType::readComCode(const Dimensions& position, const ICalibration* calibration) const {
    return comCodeOf(readRaw(position, calibration).value);
}

std::vector<DataRef> ComType::collectComCodeReferences(const ICalibration* calibration) const {
    std::vector<DataRef> references;
    const Dimensions sizes = shape(calibration);
    for (uint32_t cell = 0; cell < sizes.product(); ++cell) {
        const DataRef named = DataRef::fromComCode(
            readComCode(sizes.offsetToAxes(cell, IndexMode::LastVariesFastest), calibration));
        if (!named.isEmpty()) references.push_back(named);
    }
    return references;
}

const MetaObject* ComType::comCodeTargetFor(const Dimensions& position,
                                            const ICalibration* calibration) const {
    if (!definition()) return nullptr;
    const DataRef named = DataRef::fromComCode(readComCode(position, calibration));
    const MetaObject* const last = lastComCodeTarget();
    if (!last || !last->dataReference(defaultPosition, calibration).overlaps(named))
        comCodeTarget.value = definition()->parameterWith(named);
    return lastComCodeTarget();
}

void ComType::resetCaches() const {
    conversion = {};
    knownViewRange.reset();
}

const ValueConversion& ComType::conversionFor(const ICalibration* calibration) const {
    refreshCaches(calibration);
    // The definition doesn't notice changes of a user scalar that isn't in its list.
    if (explicitScalar.value && conversion.userScalar != activeUserScalar(calibration)) resetCaches();
    if (!conversion.toPhysical) conversion = ValueConversion::choose(*this, calibration);
    return conversion;
}

TaggedNumber ComType::toPhysical(const TaggedNumber& raw, const Dimensions& position,
                                 const ICalibration* calibration) const {
    return conversionFor(calibration).toPhysical(*this, raw, {}, position, calibration);
}

TaggedNumber ComType::toRaw(const TaggedNumber& value, const Dimensions& position,
                            const ICalibration* calibration) const {
    return conversionFor(calibration).toRaw(*this, value, {}, position, calibration);
}

bool ComType::keepsFraction(const ICalibration* calibration) const {
    if (enumerationIndex >= 0 || isBoolean(calibration)) return false;
    const UserScalar* const scalar = activeUserScalar(calibration);
    return scalar ? scalar->keepsFraction(calibration) : ownScaling.fraction;
}

bool ComType::isIncreasing(const ICalibration* calibration) const {
    const bool increases = (ownScaling.scale >= 0) != (ownScaling.denominator < 0);
    const UserScalar* const scalar = activeUserScalar(calibration);
    return increases == (!scalar || scalar->isIncreasing(calibration));
}

RationalFunction ComType::ownFunction(const ICalibration*) const {
    const auto make = ownScaling.reciprocal ? RationalFunction::reciprocal : RationalFunction::linear;
    return make(ownScaling.effectiveScale(), ownScaling.offset);
}

RationalFunction ComType::userScalarFunction(const ICalibration* calibration) const {
    const UserScalar* const scalar = getUserScalar(calibration);
    return scalar ? scalar->userScalarFunction(calibration) : RationalFunction();
}

TaggedNumber ComType::enumerationValueOf(const TaggedNumber& raw, const ICalibration* calibration) const {
    const Enumeration* const enumeration = getEnumeration(calibration);
    if (!enumeration) throw quor::InternalException("Invalid enumeration pointer");
    if (!definition()->fromA2l) return toPhysical(raw, defaultPosition, calibration);
    const TaggedNumber first = enumeration->valueAt(0);
    return first.isFloating() ? raw.convertedTo(first.tag) : raw;
}

TaggedNumber ComType::rawOfEnumerationValue(const TaggedNumber& value,
                                            const ICalibration* calibration) const {
    if (!getEnumeration(calibration)) throw quor::InternalException("invalid enumeration pointer");
    if (definition()->fromA2l)
        return (ownScaling.fraction ? value : roundTaggedNumber(value)).convertedTo(rawType(calibration));
    const TaggedNumber raw = toRaw(value, defaultPosition, calibration);
    if (isSigned(calibration) || value.isFloating() || toPhysical(raw, defaultPosition, calibration) == value)
        return raw;
    // Old files store all values as signed numbers, so that -1 stands for the highest unsigned number.
    const TaggedNumber bits(value.payload & maskOfBytes(storage().dataRef.size), TaggedNumber::UInt64);
    return toRaw(bits.payload > INT64_MAX ? bits : TaggedNumber(int64_t(bits.payload)), defaultPosition,
                 calibration);
}

TaggedNumber ComType::stepRaw(const TaggedNumber& raw, int steps, const Dimensions& position,
                              const ICalibration* calibration) const {
    const Enumeration* const enumeration = getEnumeration(calibration);
    if (!enumeration || steps == 0) return EcuObject::stepRaw(raw, steps, position, calibration);
    const TaggedNumber value =
        enumeration->stepRaw(enumerationValueOf(raw, calibration), steps, position, calibration);
    return rawOfEnumerationValue(value, calibration);
}

TaggedNumber ComType::step(const TaggedNumber& value, int steps, const Dimensions& position,
                           const ICalibration* calibration) const {
    if (const Enumeration* const enumeration = getEnumeration(calibration)) {
        const TaggedNumber entry = definition()->fromA2l
                                       ? enumerationValueOf(toRaw(value, position, calibration), calibration)
                                       : value;
        const int64_t wanted = int64_t(enumeration->indexOf(entry)) + steps;
        const int index = int(std::max<int64_t>(std::min<int64_t>(wanted, enumeration->count() - 1), 0));
        return toPhysical(rawOfEnumerationValue(enumeration->valueAt(index), calibration), position,
                          calibration);
    }
    if (isBoolean(calibration)) return uint8_t(value.payload == 0);
    if (!keepsFraction(calibration) && bitMask() == 0)
        return stepToDistinct(value, steps, position, calibration);
    const TaggedNumber raw = toRaw(value, position, calibration);
    return toPhysical(stepRaw(raw, steps, position, calibration), position, calibration);
}

TaggedNumber ComType::stepToDistinct(const TaggedNumber& value, int steps, const Dimensions& position,
                                     const ICalibration* calibration) const {
    if (steps == 0 || steps == INT_MIN) return value;
    const ValueRange ends = layout().limits();
    TaggedNumber raw = toRaw(value, position, calibration).convertedTo(layout().type());
    TaggedNumber current = value;
    for (int left = std::abs(steps), tried = 0; left > 0 && tried < mostRawSteps; ++tried) {
        const bool isAtEnd = steps < 0 ? raw <= ends.minimum : raw >= ends.maximum;
        if (!isAtEnd) raw = raw + (steps < 0 ? -1 : 1);
        const TaggedNumber next = toPhysical(raw, position, calibration);
        if (next.tag != TaggedNumber::None && next != current) {
            current = next;
            --left;
        }
        if (isAtEnd) break;
    }
    return current;
}

TaggedNumber ComType::resolution(const TaggedNumber& raw, const Dimensions& position,
                                 const ICalibration* calibration) const {
    const TaggedNumber value = toPhysical(raw, position, calibration);
    const auto neighbour = [&](int steps) {
        const TaggedNumber beside =
            toPhysical(stepRaw(raw, steps, position, calibration), position, calibration);
        return beside.tag == TaggedNumber::None ? value : beside;
    };
    const TaggedNumber before = neighbour(-1), after = neighbour(1);
    if (value == before) return after - value;
    if (value == after) return value - before;
    return std::min(value - before, after - value);
}

bool ComType::rangeFromType(const ICalibration* calibration) const {
    const UserScalar* const scalar = activeUserScalar(calibration);
    return !scalar || scalar->rangeFromType(calibration);
}

ValueRange ComType::physicalRange(const ICalibration* calibration) const {
    return rangeFromType(calibration) ? typeRange(*this, defaultPosition, calibration)
                                      : typeRangeOverCells(*this, calibration);
}

ValueRange ComType::range(const Dimensions& position, bool useLimits, const ICalibration* calibration) const {
    if (!position.empty()) return typeRange(*this, position, calibration);
    if (!useLimits) limits = physicalRange(calibration);
    return limits;
}

void ComType::setMinimum(const TaggedNumber& value) {
    const ValueRange possible = physicalRange(nullptr);
    if (value > possible.maximum) return;
    limits.minimum = std::max(value, possible.minimum);
    limits.maximum = std::max(limits.maximum, limits.minimum);
}

void ComType::setMaximum(const TaggedNumber& value) {
    const ValueRange possible = physicalRange(nullptr);
    if (value < possible.minimum) return;
    limits.maximum = std::min(value, possible.maximum);
    limits.minimum = std::min(limits.minimum, limits.maximum);
}

ValueRange ComType::defaultViewRange(const ICalibration* calibration) const {
    conversionFor(calibration);
    const ValueRange raw = rawViewRange();
    if (knownViewRange && isSameNumber(knownViewRange->raw.minimum, raw.minimum) &&
        isSameNumber(knownViewRange->raw.maximum, raw.maximum))
        return knownViewRange->physical;
    const ValueRange physical = rangeFromType(calibration) || dimensionCount(calibration) == 0
                                    ? ValueRange{toPhysical(raw.minimum, defaultPosition, calibration),
                                                 toPhysical(raw.maximum, defaultPosition, calibration)}
                                    : physicalRangeOverCells(*this, raw, calibration);
    knownViewRange = {raw, physical};
    return physical;
}

String ComType::rawToText(const TaggedNumber& raw, const Dimensions& position, int decimals,
                          const ICalibration* calibration) const {
    return textOfRaw(*this, raw, position, decimals, calibration);
}

std::optional<TaggedNumber> ComType::textToRaw(const String& text, const Dimensions& position,
                                               const ICalibration* calibration) const {
    return rawOfText(*this, text, position, calibration);
}

String ComType::physicalToText(const TaggedNumber& value, const Dimensions& position, int decimals,
                               const ICalibration* calibration) const {
    return textOfPhysical(*this, value, position, decimals, calibration);
}

int ComType::decimals(const ICalibration* calibration) const {
    return formatter ? int(formatter->decimals()) : EcuObject::decimals(calibration);
}

String ComType::widestText(int decimals, const ICalibration* calibration) const {
    return widestTextOf(*this, decimals, calibration);
}

String ComType::formatTextFor(const ICalibration* calibration) const {
    const UserScalar* const scalar = getUserScalar(calibration);
    return scalar && scalar->hasFormat() ? scalar->formatTextFor(calibration) : format;
}

quor::units::UnitID ComType::unitsFor(const ICalibration* calibration) const {
    const UserScalar* const scalar = activeUserScalar(calibration);
    return scalar ? scalar->unitsFor(calibration) : units;
}

} // namespace quorcom
