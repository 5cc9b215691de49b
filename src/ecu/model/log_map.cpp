/*
 * Implements a log map, whose cells live in the calibration while the map itself holds only
 * settings and the indexes of other items. The base map gives the axes and the size. The log
 * parameter gives the meaning of the numbers, through the functions of ForwardingItem. The
 * settings are stored in two forms: a binary record that refers to other items by index, and XML
 * that refers to them by name.
 */
#include "ecu/model/log_map.h"

#include <algorithm>
#include <stdexcept>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/map.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/base/uuid.h"
#include "framework/serial/archive/archive.h"

// The template belongs to the namespace quor, so this specialization can't be placed inside
// quorcom.
template <>
const quor::EnumTraits<quorcom::LogMapFilter>& quor::EnumTraits<quorcom::LogMapFilter>::instance() {
    using enum quorcom::LogMapFilter;
    static const EnumTraits traits(Proportional,
                                   {{Proportional, "Proportional"}, {BellShaped, "Bell Shaped"}});
    return traits;
}

namespace quorcom {

namespace {

constexpr size_t paddedLogMapSize = 227;

} // namespace

// Each new map gets a fresh identifier, which `serializeXml` can replace when it loads one.
LogMap::LogMap(Qin* definition, String name)
    : ModelClass(definition, std::move(name)), uuid(quor::Uuid::create().toString()) {}

// Brings numbers into their ranges instead of refusing them: a time of -5 ms becomes 0, and a
// percentage of 250 becomes 100. The percentages are unsigned, so they need only the upper limit.
// The indexes of items are taken as they are.
void LogMap::setSettings(Settings settings) {
    own = settings;
    for (int* const time : {&own.removeTimeMs, &own.weightTimeMs}) *time = std::max(*time, 0);
    for (uint16_t* const percentage : {&own.siteAccuracyPercent, &own.weight100Percent, &own.filterLimit})
        *percentage = std::min<uint16_t>(*percentage, 100);
    own.filterType = std::min(own.filterType, LogMapFilter::BellShaped);
}

// Looked up at each call and not stored, so the result follows the current definition and index.
// Callers must expect null, as for the three parameters below.
const Map* LogMap::baseMap() const {
    return itemAt<Map>(definition(), own.baseMapIndex);
}

const Parameter* LogMap::logParameter() const {
    return itemAt<Parameter>(definition(), own.logParameterIndex);
}

const Parameter* LogMap::secondaryParameter() const {
    return itemAt<Parameter>(definition(), own.secondary.parameterIndex);
}

const Parameter* LogMap::tertiaryParameter() const {
    return itemAt<Parameter>(definition(), own.tertiary.parameterIndex);
}

// Only the object is set, so all cells of the map are converted like the parameter's default
// position.
ForwardingItem::Source LogMap::sourceFor(const Dimensions&) const {
    return {logParameter()};
}

// The target is made at the first call and then kept, so later calls return the same object.
const LogMapTarget& LogMap::getTarget() const {
    if (!target.value) target.value = std::make_unique<LogMapTarget>(*this, owningDefinition());
    return *target.value;
}

// Does nothing before the first `getTarget`, since there is no target yet that could hold an
// outdated map.
void LogMap::attributesChanged() {
    if (target.value) target.value->resolveTargetMap();
}

// The order matters: the map and its target must both have the new definition before the target
// looks for its map again.
void LogMap::setDefinition(Qin* definition) {
    QinItem::setDefinition(definition);
    if (target.value) target.value->setDefinition(definition);
    attributesChanged();
}

String LogMap::text(TextKind kind, const ICalibration* calibration) const {
    return kind == TextKind::Uuid ? uuid : QinItem::text(kind, calibration);
}

// Index 0 is left to the base class, and 1 to 4 are the map's own references. For example, index 3
// reads `others[2]`, the secondary parameter. The result is null if that reference is not set.
const MetaObject* LogMap::getDependency(int index, const ICalibration* calibration) const {
    if (index < 1) return QinItem::getDependency(index, calibration);
    if (index > 4) throw std::out_of_range("LogMap::getDependency");
    const MetaObject* const others[] = {baseMap(), logParameter(), secondaryParameter(), tertiaryParameter()};
    return others[index - 1];
}

const MetaObject* LogMap::dimension(uint32_t index, const ICalibration* calibration) const {
    return baseMap() ? baseMap()->dimension(index, calibration) : nullptr;
}

// Without a base map there are no axes, so the map counts as having no cells.
uint32_t LogMap::elementCount(const ICalibration* calibration) const {
    return baseMap() ? baseMap()->elementCount(calibration) : 0;
}

Reading<TaggedNumber> LogMap::readRaw(const Dimensions& position, const ICalibration* calibration) const {
    calibration = calibrationOr(calibration);
    const auto cell =
        calibration ? calibration->getLogMapCell(*this, int(position[0]), int(position[1])) : std::nullopt;
    if (!cell) return {};
    // A cell with the weight 0 has no measured value. Its reading has an empty number but still
    // carries the state, so it differs from the empty reading for a missing cell.
    return {cell->weight > 0 ? cell->value : TaggedNumber(), cell->state};
}

// Returns false if there is no calibration to write to. Cells hold floats, so large integers lose
// precision: 16777217 is stored as 16777216.
bool LogMap::writeRaw(const TaggedNumber& raw, const Dimensions& position, ByteState state,
                      ICalibration* calibration) const {
    calibration = calibrationOr(calibration);
    return calibration && calibration->setLogMapCell(*this, int(position[0]), int(position[1]),
                                                     {float(raw.toDouble()), 0, state});
}

// Cells are read as floats, but the log parameter expects raw numbers of its own type. For a
// parameter with 8-bit integers, 90.0 becomes the integer 90. Empty numbers stay empty, and
// without a parameter nothing is converted.
TaggedNumber LogMap::inParameterType(const TaggedNumber& raw, const ICalibration* calibration) const {
    return logParameter() && raw.tag != TaggedNumber::None ? raw.convertedTo(rawType(calibration)) : raw;
}

// Converted first, so that the parameter steps a number of its own type and not a float.
TaggedNumber LogMap::stepRaw(const TaggedNumber& raw, int steps, const Dimensions& position,
                             const ICalibration* calibration) const {
    return ForwardingItem::stepRaw(inParameterType(raw, calibration), steps, position, calibration);
}

String LogMap::rawToText(const TaggedNumber& raw, const Dimensions& position, int decimals,
                         const ICalibration* calibration) const {
    return ForwardingItem::rawToText(inParameterType(raw, calibration), position, decimals, calibration);
}

// An empty text is valid input and gives an empty number, which clears the value. That is not the
// same as `std::nullopt`, which means that the text could not be read.
std::optional<TaggedNumber> LogMap::textToRaw(const String& text, const Dimensions& position,
                                              const ICalibration* calibration) const {
    return text.empty() ? TaggedNumber() : ForwardingItem::textToRaw(text, position, calibration);
}

int LogMap::decimals(const ICalibration* calibration) const {
    return logParameter() ? logParameter()->decimals(calibration) : QinItem::decimals(calibration);
}

// The order of these calls is the file format, so existing fields must not be moved. The uuid and
// the tertiary settings are not in this record, only in the XML form.
void LogMap::serializeQin(QinArchive& archive) {
    // Taken before the name, so that the padding counts the whole record.
    const size_t start = archive.position();
    serializeName(archive, oldNameSize);
    archive.serialize(own.baseMapIndex, own.logParameterIndex, own.removeTimeMs, own.weightTimeMs);
    archive.serialize(own.secondary.parameterIndex, own.secondary.minimum, own.secondary.maximum);
    archive.serialize(own.siteAccuracyPercent, own.weight100Percent, own.filterType, own.filterLimit,
                      own.useModMap);
    archive.serialize(own.maxAbsoluteChange, own.maxPercentChange, own.maxAbsoluteChangeNeg,
                      own.maxPercentChangeNeg);
    archive.padOldRecord(start, paddedLogMapSize);
}

void LogMap::serializeXml(quor::Archive& archive) {
    const quor::ArchiveScope element("logmap", archive);
    // Without the element, the map keeps all its settings.
    if (!element) return;
    String storedName = name();
    // The name is set only if the attribute was there, so a missing one doesn't replace the
    // present name.
    if (archive.serializeAttribute("name", storedName) && archive.isLoading()) setName(storedName);
    archive.serializeAttribute("uuidstr", uuid);
    archive.serializeAttribute("remove_time_ms", own.removeTimeMs);
    archive.serializeAttribute("weight_time_ms", own.weightTimeMs);
    archive.serializeAttribute("secondary_param_min", own.secondary.minimum);
    archive.serializeAttribute("secondary_param_max", own.secondary.maximum);
    archive.serializeAttribute("tertiary_param_min", own.tertiary.minimum);
    archive.serializeAttribute("tertiary_param_max", own.tertiary.maximum);
    archive.serializeAttribute("site_accuracy_percent", own.siteAccuracyPercent);
    archive.serializeAttribute("weight_100_percent", own.weight100Percent);
    archive.serializeAttribute("filter_limit", own.filterLimit);
    archive.serializeAttribute("filter_type", own.filterType);
    archive.serializeAttribute("use_mod_map", own.useModMap);
    archive.serializeAttribute("max_absolute_change", own.maxAbsoluteChange);
    archive.serializeAttribute("max_percent_change", own.maxPercentChange);
    archive.serializeAttribute("max_absolute_change_neg", own.maxAbsoluteChangeNeg);
    archive.serializeAttribute("max_percent_change_neg", own.maxPercentChangeNeg);
    serializeReferences(archive);
}

// Stores references as names, because an index is only valid within one definition. When loading,
// the definition must already contain its maps and parameters, or the names can't be found.
void LogMap::serializeReferences(quor::Archive& archive) {
    const auto serializeByName = [&](const char* attribute, ItemKind kind, int& index) {
        // An index of -1 gives null here, since `at` compares it as a huge unsigned number. The
        // attribute then gets an empty name.
        const QinItem* const item =
            definition() && !archive.isLoading() ? definition()->table(kind).at(index) : nullptr;
        String itemName = item ? item->displayName(nullptr) : String();
        archive.serializeAttribute(attribute, itemName);
        // A name that no item answers to sets the index to -1. Without a definition, the index
        // stays as it was.
        if (definition() && archive.isLoading())
            index = definition()->table(kind).firstIndexAnsweringTo(itemName);
    };
    serializeByName("map_base", ItemKind::Map, own.baseMapIndex);
    serializeByName("log_param", ItemKind::Parameter, own.logParameterIndex);
    serializeByName("secondary_param", ItemKind::Parameter, own.secondary.parameterIndex);
    serializeByName("tertiary_param", ItemKind::Parameter, own.tertiary.parameterIndex);
}

} // namespace quorcom
