#include "ecu/model/ecu_object.h"

#include <algorithm>
#include <bit>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/enumeration.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"
#include "framework/base/tagged_number_text.h"

namespace quorcom {

namespace {

// An integer that can hold every raw number plus any number of steps.
__extension__ using WideRaw = __int128;

WideRaw wideRaw(const TaggedNumber& number) {
    return number.isSigned() ? WideRaw(int64_t(number.payload)) : WideRaw(number.payload);
}

/// Reads or writes one limit of a range. Before V3.30, it is an integer of 32 bits, and `none` stands for no
/// limit.
void serializeBound(QinArchive& archive, TaggedNumber& bound, int32_t none) {
    if (archive.isFrom(QinVersion::V3_30)) return archive.serializeFull(bound);
    TaggedNumber stored = bound.tag == TaggedNumber::None ? none : bound;
    if (archive.isStoring() && (stored < INT32_MIN || stored > INT32_MAX)) {
        archive.warn("Range values beyond 32 bits cannot be stored in Qin file versions < 3.30");
        stored = stored < 0 ? INT32_MIN : INT32_MAX;
    }
    archive.serializeAsInt32(stored);
    if (archive.isLoading()) bound = stored == none || stored == INT32_MIN ? TaggedNumber() : stored;
}

} // namespace

EcuObject::EcuObject(Qin* definition, String name, const DataRef& dataRef)
    : QinItem(definition, std::move(name)), stored{.dataRef = dataRef} {}

void EcuObject::accept(quor::Visitor& visitor) {
    if (!quor::tryVisit(visitor, *this)) QinItem::accept(visitor);
}

void EcuObject::setDefinition(Qin* definition) {
    QinItem::setDefinition(definition);
    knownLayout.reset();
}

void EcuObject::setStorage(const Storage& storage) {
    stored = storage;
    updateLayout(nullptr);
}

void EcuObject::setDataRef(const DataRef& dataRef) {
    stored.dataRef = dataRef;
    updateLayout(nullptr);
}

void EcuObject::setSigned(bool isSigned) {
    stored.isSigned = isSigned;
    updateLayout(nullptr);
}

void EcuObject::updateLayout(const ICalibration*) {
    knownLayout.reset();
    conversionChanged();
    if (owningDefinition()) owningDefinition()->markAddressesDirty();
}

const RawLayout& EcuObject::makeLayout() const {
    return knownLayout.emplace(typeOfStorage(), resolvedEndianMode(), stored.bitMask, stored.bitShift);
}

TaggedNumber::Tag EcuObject::typeOfStorage() const {
    const uint32_t size = stored.dataRef.size;
    if (isComCode(nullptr) && comCodeType() != TaggedNumber::None) return comCodeType();
    if (stored.isFloating && (size == 4 || size == 8))
        return TaggedNumber::Tag(TaggedNumber::floatingFlag | size);
    if (size == 1 && hasAttribute("bool")) return TaggedNumber::Bool;
    if (size == 0 || (size > 4 && size != 8)) return TaggedNumber::None;
    return TaggedNumber::Tag(size | (stored.isSigned ? TaggedNumber::signedFlag : 0));
}

TaggedNumber::Tag EcuObject::comCodeType() const {
    const uint32_t size = stored.dataRef.size;
    return size >= 2 && size <= 4 ? TaggedNumber::Tag(TaggedNumber::comCodeFlag | size) : TaggedNumber::None;
}

quor::ByteOrder EcuObject::resolvedEndianMode() const {
    if (stored.endianMode != quor::ByteOrder{} || !definition()) return stored.endianMode;
    const Region* const around = region();
    return around ? around->effectiveEndianMode() : definition()->byteOrder;
}

bool EcuObject::isBoolean(const ICalibration* calibration) const {
    return rawType(calibration) == TaggedNumber::Bool || std::has_single_bit(stored.bitMask);
}

const Enumeration* EcuObject::getEnumeration(const ICalibration*) const {
    return itemAt<Enumeration>(definition(), getEnumerationIndex());
}

bool EcuObject::isInProfiles(std::span<const int> choice) const {
    return choice.empty() || std::ranges::any_of(choice, [this](int profile) {
               if (profile == withoutProfile) return profiles.empty();
               return profile == anyProfile ||
                      (profile != skippedProfile && std::ranges::count(profiles, uint32_t(profile)) != 0);
           });
}

DataRef EcuObject::dataReference(const Dimensions& position, const ICalibration* calibration) const {
    if (position.empty()) return stored.dataRef;
    const Dimensions sizes = memoryShape(calibration);
    auto offset = sizes.toOffset(position, stored.indexMode);
    if (!offset || *offset > UINT32_MAX) return stored.dataRef.movedBy(DataRef::noAddress);
    Dimensions allocated;
    for (uint32_t index = 0; index < sizes.size(); ++index)
        allocated.append(dimension(index, calibration)->allocatedSize());
    if (allocated.product() != 0) offset = std::min<uint64_t>(*offset, allocated.product() - 1);
    return stored.dataRef.movedBy(*offset * stored.dataRef.size).movedBy(*offset * stored.elementPadding);
}

uint32_t EcuObject::dataSize(const ICalibration* calibration) const {
    if (elementCount(calibration) == 0) return stored.dataRef.size + stored.elementPadding;
    return QinItem::dataSize(calibration);
}

DataRef EcuObject::dataRange(const ICalibration* calibration) const {
    return {stored.dataRef.address, dataSize(calibration), stored.dataRef.extension};
}

const Region* EcuObject::region() const {
    return definition() ? definition()->regionFor(stored.dataRef) : nullptr;
}

std::vector<const EcuObject*> EcuObject::objectsAtSameAddress() const {
    if (!definition()) return {};
    const DataRef first{stored.dataRef.address, 1, stored.dataRef.extension};
    std::vector<const EcuObject*> others = definition()->objectsAt(first);
    std::erase_if(others, [&](const EcuObject* other) {
        return other == this || other->stored.dataRef.address != first.address;
    });
    return others;
}

bool EcuObject::sharesMemory(const EcuObject& other) const {
    return &other != this && dataRange(nullptr).overlaps(other.dataRange(nullptr));
}

bool EcuObject::overlaps(const EcuObject& other) const {
    return sharesMemory(other) &&
           (bitMask() == 0 || other.bitMask() == 0 || (bitMask() & other.bitMask()) != 0);
}

bool EcuObject::marksMissingData() const {
    return definition() && definition()->fromA2l && !flags.excluded;
}

bool EcuObject::isMissing(const TaggedNumber& raw, const Dimensions& position,
                          const ICalibration* calibration) const {
    return raw.tag == TaggedNumber::None &&
           (marksMissingData() || !dataReference(position, calibration).hasAddress());
}

TaggedNumber EcuObject::decodeRaw(const EcuRaw& raw) const {
    return raw.size == 0 && marksMissingData() ? TaggedNumber() : layout().decode(raw);
}

Reading<TaggedNumber> EcuObject::readRaw(const Dimensions& position, const ICalibration* calibration) const {
    calibration = calibrationOr(calibration);
    const DataRef element = dataReference(position, calibration);
    if (!calibration || !element.hasAddress()) return {};
    const auto [raw, state] = calibration->readRaw(element);
    return {decodeRaw(raw), state};
}

TaggedNumber EcuObject::readReferenceRaw(const Dimensions& position, const ICalibration* calibration) const {
    calibration = calibrationOr(calibration);
    const DataRef element = dataReference(position, calibration);
    if (!calibration || !element.hasAddress()) return {};
    return decodeRaw(calibration->readReferenceRaw(element).raw);
}

Reading<TaggedNumber> EcuObject::readPhysical(const Dimensions& position,
                                              const ICalibration* calibration) const {
    const auto [raw, state] = readRaw(position, calibration);
    if (isMissing(raw, position, calibration)) return {{}, state};
    return {toPhysical(raw, position, calibration), state};
}

Reading<String> EcuObject::readText(const Dimensions& position, const ICalibration* calibration) const {
    const auto [raw, state] = readRaw(position, calibration);
    if (isMissing(raw, position, calibration)) return {{}, state};
    return {rawToText(raw, position, automaticDecimals, calibration), state};
}

bool EcuObject::writeRaw(const TaggedNumber& raw, const Dimensions& position, ByteState state,
                         ICalibration* calibration) const {
    calibration = calibrationOr(calibration);
    const DataRef element = dataReference(position, calibration);
    if (!calibration || !element.hasAddress()) return false;
    TaggedNumber number = layout().clampToRawType(raw);
    if (number.tag != TaggedNumber::None && calibration->validator())
        number = layout().clampToRawType(
            calibration->validator()(number, *this, position).value_or(TaggedNumber()));
    if (number.tag == TaggedNumber::None) return false;
    return calibration->writeRawMasked(element, encodeRaw(number), layout().writeMask(), state);
}

TaggedNumber EcuObject::stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                                const ICalibration* calibration) const {
    if (steps == 0) return raw;
    const RawLayout& bits = layout();
    const auto [lowest, highest] = bits.limits();
    if (isBoolean(calibration)) return steps < 0 ? TaggedNumber(0, bits.type()) : bits.truth();
    const TaggedNumber start = bits.clampToRawType(raw);
    if (bits.isFloating() || start.isComCode()) return bits.clampToRawType(start.stepped(steps));
    const WideRaw moved =
        std::clamp(wideRaw(start) + WideRaw(steps) * bits.unit(), wideRaw(lowest), wideRaw(highest));
    return bits.signExtendToField({uint64_t(moved), bits.type()});
}

ValueRange EcuObject::range(const Dimensions& position, bool, const ICalibration* calibration) const {
    const auto [lowest, highest] = layout().limits();
    return {toPhysical(lowest, position, calibration), toPhysical(highest, position, calibration)};
}

bool EcuObject::hasDefaultViewRange() const {
    return viewRange.minimum.tag != TaggedNumber::None && viewRange.maximum.tag != TaggedNumber::None;
}

ValueRange EcuObject::rawViewRange() const {
    const auto [lowest, highest] = layout().limits();
    const auto held = [lowest = lowest, highest = highest](const TaggedNumber& bound,
                                                           const TaggedNumber& limit) {
        return bound.tag == TaggedNumber::None ? limit : std::clamp(bound, lowest, highest);
    };
    return {held(viewRange.minimum, lowest), held(viewRange.maximum, highest)};
}

ValueRange EcuObject::defaultViewRange(const ICalibration* calibration) const {
    if (!hasDefaultViewRange()) return range(defaultPosition, false, calibration);
    const auto [lowest, highest] = rawViewRange();
    return {toPhysical(lowest, defaultPosition, calibration),
            toPhysical(highest, defaultPosition, calibration)};
}

String EcuObject::rawToText(const TaggedNumber& raw, const Dimensions&, int, const ICalibration*) const {
    return quor::integerText(raw, 16);
}

std::optional<TaggedNumber> EcuObject::textToRaw(const String& text, const Dimensions&,
                                                 const ICalibration* calibration) const {
    return quor::parseTaggedNumber(text, rawType(calibration));
}

void EcuObject::serializeDataRef(QinArchive& archive) {
    archive.serialize(stored.dataRef);
    if (archive.isLoading()) updateLayout(nullptr);
}

void EcuObject::serializeBounds(QinArchive& archive) {
    for (ValueRange* const range : {&validRange, &viewRange}) {
        serializeBound(archive, range->minimum, INT32_MIN);
        serializeBound(archive, range->maximum, INT32_MAX);
    }
}

void EcuObject::serialize(QinArchive& archive) {
    serializeItem(archive);
    serializeName(archive);
    archive.serialize(stored.dataRef, stored.isSigned, flags.readOnly, profiles, flags.ignoreInConversion);
    archive.serializeThrough(oldNames(), [this](const quor::StringList& names) { setOldNames(names); });
    if (!archive.isFrom(QinVersion::V3_32))
        archive.serializeThrough(attributes(), [this](const Attributes& read) { setAttributes(read); });
    archive.serialize(defaultValues);
    serializeBounds(archive);
    if (archive.isFrom(QinVersion::V3_27)) archive.serialize(flags.hidden);
    if (archive.isFrom(QinVersion::V3_30)) archive.serialize(stored.isFloating);
    if (archive.isFrom(QinVersion::V3_32))
        archive.serialize(stored.elementPadding, stored.hasStaticLayout, flags.discrete, stored.bitShift,
                          stored.endianMode);
    else if (flags.discrete)
        archive.warn("DISCRETE specifier not supported in QIN verions < 3.32.");
    if (archive.isLoading()) updateLayout(nullptr);
}

} // namespace quorcom
