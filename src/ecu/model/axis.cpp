#include "ecu/model/axis.h"

#include <algorithm>
#include <cmath>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/enumeration.h"
#include "ecu/model/option.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "ecu/model/table.h"
#include "ecu/model/user_scalar.h"
#include "ecu/model/value_text.h"
#include "framework/base/narrow_cast.h"
#include "framework/base/numbers.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/translate.h"

namespace quorcom {

namespace {

int optionIndexIn(double term) {
    return int(TaggedNumber(term).convertedTo(TaggedNumber::Int32).payload);
}

/// Reads or writes a start or a step, or the index of the option that sets it. Files contain an index as a
/// float or as an integer. The bits of a small integer are never a normal float.
void serializeCompactTerm(QinArchive& archive, double& term, bool isOptionIndex) {
    const bool writesInteger = isOptionIndex && archive.isFrom(QinVersion::V3_15);
    const int32_t bits = writesInteger ? optionIndexIn(term) : std::bit_cast<int32_t>(float(term));
    archive.serializeThrough(bits, [&](int32_t read) {
        const float real = std::bit_cast<float>(read);
        term = isOptionIndex && !std::isnormal(real) ? double(read) : real;
    });
}

void serializeWideTerm(QinArchive& archive, double& term, bool isOptionIndex) {
    if (isOptionIndex)
        archive.serializeThrough(optionIndexIn(term), [&](int index) { term = index; });
    else
        archive.serialize(term);
}

TaggedNumber::Tag narrowestIntegerType(const ValueRange& range) {
    const bool isSigned = range.minimum < 0;
    const double largest = std::max(std::abs(range.minimum.toDouble()), std::abs(range.maximum.toDouble()));
    unsigned size = 1;
    while (size < 8 && largest >= std::ldexp(1, int(8 * size - isSigned))) size *= 2;
    return TaggedNumber::Tag(size | (isSigned ? TaggedNumber::signedFlag : 0));
}

} // namespace

void Axis::settingsChanged() {
    formatter =
        own.formatterString.empty() ? std::nullopt : std::optional(ValueFormatter(own.formatterString));
    if (!owningDefinition) return;
    owningDefinition->advanceCacheGeneration();
    owningDefinition->markAddressesDirty();
}

void Axis::setSettings(Settings settings) {
    own = std::move(settings);
    settingsChanged();
}

void Axis::setSize(uint32_t size) {
    own.size = size;
    settingsChanged();
}

void Axis::setFixedStart(double start) {
    if (own.usesStartOption())
        throw quor::Exception(quor::translate("Cannot set fixed start on Axis that uses a start option"));
    own.start = start;
    settingsChanged();
}

void Axis::setFixedStep(double step) {
    if (own.usesStepOption())
        throw quor::Exception(quor::translate("Cannot set fixed offset on Axis that uses a offset option"));
    own.step = step;
    settingsChanged();
}

void Axis::setUserScalarIndex(int index) {
    own.userScalarIndex = std::max(index, -1);
    settingsChanged();
}

void Axis::setChannelOptionIndex(int index) {
    own.channelOptionIndex = index;
    settingsChanged();
}

void Axis::setDefinition(Qin* definition) {
    owningDefinition = definition;
    namedTable.value = namedParameter.value = {};
}

const Option* Axis::sizeOption() const {
    return own.usesSizeOption() ? itemAt<Option>(owningDefinition, int(own.size)) : nullptr;
}

const Option* Axis::startOption() const {
    return own.usesStartOption() ? itemAt<Option>(owningDefinition, optionIndexIn(own.start)) : nullptr;
}

const Option* Axis::stepOption() const {
    return own.usesStepOption() ? itemAt<Option>(owningDefinition, optionIndexIn(own.step)) : nullptr;
}

const Option* Axis::channelOption() const {
    return itemAt<Option>(owningDefinition, own.channelOptionIndex);
}

const Option* Axis::tableOption() const {
    return itemAt<Option>(owningDefinition, own.tableOptionIndex);
}

const UserScalar* Axis::getUserScalar(const ICalibration*) const {
    return itemAt<UserScalar>(owningDefinition, own.userScalarIndex);
}

template <class Item>
const Item* Axis::itemNamedBy(const Option* option, NamedItem& known, const ICalibration* calibration) const {
    const Enumeration* const names = option ? option->getEnumeration(calibration) : nullptr;
    if (!names) return nullptr;
    const CacheStamp stamp = owningDefinition->cacheStamp(calibration);
    if (known.stamp != stamp) {
        const int entry = names->indexOf(option->readRaw(defaultPosition, calibration).value);
        known = {stamp, entry < 0 ? nullptr : owningDefinition->find<Item>(names->textAt(entry))};
    }
    return static_cast<const Item*>(known.item);
}

const Table* Axis::breakpointTable(const ICalibration* calibration) const {
    if (!own.usesTable()) return nullptr;
    return own.tableOptionIndex < 0 ? itemAt<Table>(owningDefinition, own.tableOrParameterIndex)
                                    : itemNamedBy<Table>(tableOption(), namedTable.value, calibration);
}

const Parameter* Axis::inputParameter(const ICalibration* calibration) const {
    const Axis* source = this;
    if (own.channelOptionIndex < 0 && own.usesTable()) {
        const Table* const table = breakpointTable(calibration);
        if (!table) return nullptr;
        source = &table->axis();
    }
    if (source->own.channelOptionIndex < 0)
        return itemAt<Parameter>(owningDefinition, source->own.tableOrParameterIndex);
    return source->itemNamedBy<Parameter>(source->channelOption(), source->namedParameter.value, calibration);
}

const MetaObject* Axis::dimensionInput(uint32_t index, const ICalibration* calibration) const {
    return index == 0 ? inputParameter(calibration) : nullptr;
}

const MetaObject* Axis::getDependency(int index, const ICalibration* calibration) const {
    if (index == 0 && own.usesTable()) return breakpointTable(calibration);
    if (index == 0) return inputParameter(calibration);
    const MetaObject* const others[] = {getUserScalar(calibration),
                                        sizeOption(),
                                        startOption(),
                                        stepOption(),
                                        channelOption(),
                                        tableOption()};
    return index > 0 && index <= std::ssize(others) ? others[index - 1] : nullptr;
}

String Axis::displayName(const ICalibration* calibration) const {
    const Table* const table = breakpointTable(calibration);
    const Parameter* const input = inputParameter(calibration);
    if (!table) return input ? input->name() : String();
    if (!input || input->name().lower() == table->name().lower()) return table->name();
    return table->name() + ": " + input->name();
}

String Axis::text(TextKind kind, const ICalibration* calibration) const {
    if (kind == TextKind::DisplayName || kind == TextKind::Name) return displayName(calibration);
    if (kind != TextKind::InputName) return {};
    if (const Parameter* const input = inputParameter(calibration)) return input->displayName(calibration);
    const Table* const table = breakpointTable(calibration);
    return table ? table->displayName(calibration) : String();
}

uint32_t Axis::elementCount(const ICalibration* calibration) const {
    if (own.usesSizeOption()) {
        const Option* const option = sizeOption();
        if (!option) return 0;
        const TaggedNumber told = option->readPhysical(defaultPosition, calibration).value;
        const uint32_t room = own.allocatedSize != 0 ? own.allocatedSize
                              : owner.value          ? owner.value->roomFor(*this, calibration)
                                                     : UINT16_MAX;
        return std::min(uint32_t(told.toInt64()), room);
    }
    const Table* const table = breakpointTable(calibration);
    if (!table) return own.size;
    const Axis& points = table->axis();
    return std::min(own.size,
                    points.own.usesSizeOption() ? points.elementCount(calibration) : points.own.size);
}

bool Axis::hasVariableSize(const ICalibration* calibration) const {
    const Axis* axis = this;
    // A chain of references that is longer than the list of tables is circular.
    for (int left = owningDefinition ? owningDefinition->table(ItemKind::Table).count() : 0;
         left > 0 && !axis->own.usesSizeOption(); --left) {
        const Table* const table = axis->breakpointTable(calibration);
        if (!table || &table->axis() == axis) return false;
        axis = &table->axis();
    }
    return axis->own.usesSizeOption();
}

DataRef Axis::dataReference(const Dimensions& position, const ICalibration* calibration) const {
    const Table* const table = breakpointTable(calibration);
    return table ? table->dataReference(position, calibration) : DataRef();
}

bool Axis::isInRegion(const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration)) return table->isInRegion(calibration);
    return std::ranges::any_of(std::array{startOption(), stepOption()}, [&](const Option* option) {
        return option && option->isInRegion(calibration);
    });
}

bool Axis::isWritable(const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration)) return table->isWritable(calibration);
    return std::ranges::any_of(std::array{startOption(), stepOption()}, [&](const Option* option) {
        return option && option->isWritable(calibration);
    });
}

double Axis::unscaledStart(const ICalibration* calibration) const {
    if (!own.usesStartOption()) return own.start;
    const Option* const option = startOption();
    return option ? option->readPhysical(defaultPosition, calibration).value.toDouble() : 0;
}

double Axis::unscaledStep(const ICalibration* calibration) const {
    if (!own.usesStepOption()) return own.step == 0 ? 1 : own.step;
    const Option* const option = stepOption();
    return option ? option->readPhysical(defaultPosition, calibration).value.toDouble() : 1;
}

double Axis::scaled(double value, const ICalibration* calibration) const {
    const UserScalar* const scalar = getUserScalar(calibration);
    return scalar ? scalar->convertForward(value, defaultPosition, calibration).toDouble() : value;
}

double Axis::breakpoint(uint32_t index, double step, const ICalibration* calibration) const {
    const double start = scaled(unscaledStart(calibration), calibration);
    return index == 0 ? start : start + (scaled(step, calibration) - scaled(0, calibration)) * index;
}

TaggedNumber Axis::axisValueAt(uint32_t index, const ICalibration* calibration) const {
    return breakpoint(index, index == 0 ? 0 : unscaledStep(calibration), calibration);
}

Reading<TaggedNumber> Axis::readRaw(const Dimensions& position, const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration)) return table->readRaw(position, calibration);
    const uint32_t index = position[0];
    if (!own.explicitValues.empty())
        return {index < own.explicitValues.size() ? own.explicitValues[index] : TaggedNumber(), 0};
    if (const Option* const option = optionOfPoint(position))
        return option->readRaw(defaultPosition, calibration);
    return {TaggedNumber(int32_t(index)).convertedTo(rawType(calibration)), 0};
}

TaggedNumber Axis::readReferenceRaw(const Dimensions& position, const ICalibration* calibration) const {
    const Table* const table = breakpointTable(calibration);
    return table ? table->readReferenceRaw(position, calibration) : TaggedNumber();
}

Reading<TaggedNumber> Axis::readPhysical(const Dimensions& position, const ICalibration* calibration) const {
    const auto [raw, state] = readRaw(position, calibration);
    return {raw.tag == TaggedNumber::None ? raw : toPhysical(raw, position, calibration), state};
}

Reading<String> Axis::readText(const Dimensions& position, const ICalibration* calibration) const {
    const auto [raw, state] = readRaw(position, calibration);
    if (raw.tag == TaggedNumber::None) return {{}, state};
    return {rawToText(raw, position, automaticDecimals, calibration), state};
}

bool Axis::writeRaw(const TaggedNumber& raw, const Dimensions& position, ByteState state,
                    ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->writeRaw(raw, position, state, calibration);
    const Option* const option = optionOfPoint(position);
    return option && option->writeRaw(raw, defaultPosition, state, calibration);
}

TaggedNumber Axis::stepRaw(const TaggedNumber& raw, int steps, const Dimensions& position,
                           const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->stepRaw(raw, steps, position, calibration);
    const Option* const option = optionOfPoint(position);
    return option ? option->stepRaw(raw, steps, defaultPosition, calibration) : raw.stepped(steps);
}

TaggedNumber::Tag Axis::rawType(const ICalibration* calibration) const {
    for (const ComType* const source :
         std::array<const ComType*, 3>{breakpointTable(calibration), startOption(), stepOption()})
        if (source) return source->rawType(calibration);
    return own.explicitValues.empty() ? TaggedNumber::Int32 : own.explicitValues.front().tag;
}

TaggedNumber::Tag Axis::physicalType(const ICalibration* calibration) const {
    for (const ComType* const source :
         std::array<const ComType*, 3>{breakpointTable(calibration), startOption(), stepOption()})
        if (source) return source->physicalType(calibration);
    return TaggedNumber::Double;
}

TaggedNumber Axis::toPhysical(const TaggedNumber& raw, const Dimensions& position,
                              const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->toPhysical(raw, position, calibration);
    if (!own.explicitValues.empty()) {
        const UserScalar* const scalar = getUserScalar(calibration);
        return scalar ? scalar->convertForward(raw, position, calibration) : raw;
    }
    const Option* const option = optionOfPoint(position);
    if (!option) return axisValueAt(position[0], calibration);
    const TaggedNumber term = option->toPhysical(raw, defaultPosition, calibration);
    if (term.tag == TaggedNumber::None) return term;
    return position[0] == 0 ? scaled(term.toDouble(), calibration)
                            : breakpoint(position[0], term.toDouble(), calibration);
}

TaggedNumber Axis::toRaw(const TaggedNumber& value, const Dimensions& position,
                         const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->toRaw(value, position, calibration);
    const UserScalar* const scalar = getUserScalar(calibration);
    const auto unscaled = [&](const TaggedNumber& number) {
        return scalar ? scalar->convertInverse(number, defaultPosition, calibration) : number;
    };
    if (!own.explicitValues.empty()) return unscaled(value);
    const uint32_t index = position[0];
    const Option* const option = optionOfPoint(position);
    if (!option) return TaggedNumber(int32_t(index)).convertedTo(rawType(calibration));
    if (index == 0 || value.tag == TaggedNumber::None)
        return option->toRaw(unscaled(value), defaultPosition, calibration);
    const double distance = (value.toDouble() - axisValueAt(0, calibration).toDouble()) / index;
    return option->toRaw(unscaled(distance + scaled(0, calibration)), defaultPosition, calibration);
}

ValueRange Axis::range(const Dimensions& position, bool useLimits, const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->range(position, useLimits, calibration);
    for (const Option* const option : {optionOfPoint(position), stepOption()})
        if (option) return option->range(defaultPosition, useLimits, calibration);
    const double start = unscaledStart(calibration);
    return {start, start + elementCount(calibration) * unscaledStep(calibration)};
}

ValueRange Axis::rawRange(const Dimensions& position, const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->rawRange(position, calibration);
    if (const Option* const option = optionOfPoint(position))
        return option->rawRange(defaultPosition, calibration);
    if (position[0] == 0) return {};
    const auto [minimum, maximum] = range(position, false, calibration);
    return {toRaw(minimum, position, calibration), toRaw(maximum, position, calibration)};
}

bool Axis::keepsFraction(const ICalibration* calibration) const {
    const UserScalar* const scalar = getUserScalar(calibration);
    if (scalar && scalar->isActive()) return scalar->keepsFraction(calibration);
    if (const Table* const table = breakpointTable(calibration)) return table->keepsFraction(calibration);
    const auto isFractional = [&](const Option* option, double fixed) {
        return option ? option->keepsFraction(calibration) : fixed != std::trunc(fixed);
    };
    return isFractional(stepOption(), own.step) || isFractional(startOption(), own.start) ||
           std::ranges::any_of(own.explicitValues, [&](const TaggedNumber& value) {
               return isFractional(nullptr, value.toDouble());
           });
}

String Axis::rawToText(const TaggedNumber& raw, const Dimensions& position, int decimals,
                       const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->rawToText(raw, position, decimals, calibration);
    return physicalToText(toPhysical(raw, position, calibration), position, decimals, calibration);
}

std::optional<TaggedNumber> Axis::textToRaw(const String& text, const Dimensions& position,
                                            const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->textToRaw(text, position, calibration);
    // With a type, "0x10" would be read as the bits of a double.
    const TaggedNumber value = quor::parseTaggedNumber(text);
    if (value.tag == TaggedNumber::None) return std::nullopt;
    return toRaw(value.convertedTo(physicalType(calibration)), position, calibration);
}

String Axis::physicalToText(const TaggedNumber& value, const Dimensions& position, int decimals,
                            const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->physicalToText(value, position, decimals, calibration);
    const UserScalar* const scalar = getUserScalar(calibration);
    if (scalar && scalar->hasFormat()) return scalar->formatValue(value);
    const bool isWhole = !keepsFraction(calibration);
    if (formatter && isWhole && formatter->formatKind() != ValueFormatter::Kind::Decimal)
        return formatter->format(
            roundTaggedNumber(value).convertedTo(narrowestIntegerType(range(position, false, calibration))));
    if (formatter) return formatter->format(value);
    if (isWhole) return wholeNumberText(value);
    return quor::formatDouble(value.toDouble(), decimals == automaticDecimals ? 'g' : 'f', decimals);
}

int Axis::decimals(const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration)) return table->decimals(calibration);
    const UserScalar* const scalar = getUserScalar(calibration);
    const int ofScalar = scalar ? scalar->formatDecimalPlaces(calibration) : -1;
    if (ofScalar >= 0) return ofScalar;
    if (formatter) return int(formatter->decimals());
    const double distance =
        readPhysical({1}, calibration).value.toDouble() - readPhysical({0}, calibration).value.toDouble();
    return std::max(-stepExponent(std::abs(distance)), 0);
}

String Axis::widestText(int decimals, const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration))
        return table->widestText(decimals, calibration);
    const auto textAt = [&](uint32_t index) {
        return physicalToText(readPhysical({index}, calibration).value, {index}, decimals, calibration);
    };
    const String first = textAt(0), last = textAt(std::max(elementCount(calibration), 1U) - 1);
    return first.length() > last.length() ? first : last;
}

quor::units::UnitID Axis::unitsFor(const ICalibration* calibration) const {
    if (const Table* const table = breakpointTable(calibration)) return table->unitsFor(calibration);
    const Parameter* const input = inputParameter(calibration);
    return input ? input->unitsFor(calibration) : own.units;
}

void Axis::serialize(QinArchive& archive) {
    archive.serialize(own.axisFlags, own.size);
    serializeWideTerm(archive, own.start, own.usesStartOption());
    serializeWideTerm(archive, own.step, own.usesStepOption());
    archive.serialize(own.tableOrParameterIndex, own.userScalarIndex);
    if (archive.isFrom(QinVersion::V3_23)) archive.serialize(own.units);
    if (archive.isFrom(QinVersion::V3_27)) archive.serialize(own.channelOptionIndex, own.tableOptionIndex);
    serializeLaterFields(archive);
}

void Axis::serializeCompact(QinArchive& archive, RecordWidth width) {
    if (width == RecordWidth::Wide) {
        archive.serialize(own.size, own.axisFlags);
    } else {
        archive.serializeThrough(quor::narrow_cast<uint16_t>(own.size),
                                 [this](uint16_t size) { own.size = size; });
        archive.serializeAs<uint16_t>(own.axisFlags);
    }
    serializeCompactTerm(archive, own.start, own.usesStartOption());
    serializeCompactTerm(archive, own.step, own.usesStepOption());
    archive.serializeThrough(uint16_t(own.tableOrParameterIndex), [this](uint16_t index) {
        own.tableOrParameterIndex = index == UINT16_MAX ? -1 : index;
    });
    if (archive.isFrom(QinVersion::V3_27)) {
        archive.serializeAs<int16_t>(own.channelOptionIndex);
        archive.serializeAs<int16_t>(own.tableOptionIndex);
    }
    serializeLaterFields(archive);
}

void Axis::serializeUserScalarIndex(QinArchive& archive) {
    archive.serializeThrough(int16_t(own.userScalarIndex), [this](int index) { setUserScalarIndex(index); });
}

void Axis::serializeLaterFields(QinArchive& archive) {
    using enum QinVersion;
    if (archive.isFrom(V3_29)) archive.serialize(own.formatterString);
    if (archive.isFrom(V3_32)) archive.serialize(own.allocatedSize);
    if (archive.isLoading()) settingsChanged();
    archive.warnOfLosses({
        {V3_27, own.channelOptionIndex >= 0,
         "Indirect axis channel options cannot be stored in Qin file versions < 3.27"},
        {V3_27, own.tableOptionIndex >= 0,
         "Indirect axis table options cannot be stored in Qin file versions < 3.27"},
        {V3_29, !own.formatterString.empty(),
         "Axis formatter strings cannot be stored in Qin file versions < 3.29"},
    });
}

} // namespace quorcom
