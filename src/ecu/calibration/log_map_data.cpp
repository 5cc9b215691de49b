#include "ecu/calibration/log_map_data.h"

#include <algorithm>

#include "ecu/model/i_calibration.h"
#include "ecu/model/log_map.h"
#include "ecu/model/qin.h"
#include "framework/base/tagged_number_text.h"

namespace quorcom {

namespace {

/// The highest number of cells. A larger log map, as in a damaged definition, has no cells.
constexpr uint32_t mostLogMapCells = 1 << 22;

bool isListedIn(const Qin* definition, const LogMap& logMap) {
    return definition && definition->at<LogMap>(logMap.index()) == &logMap;
}

} // namespace

void LogMapData::fitTo(const LogMap& logMap, const ICalibration& calibration) {
    const uint32_t told = logMap.elementCount(&calibration), count = told <= mostLogMapCells ? told : 0;
    targetType = logMap.getTarget().rawType(&calibration);
    if (targetSize() < 2) targetType = TaggedNumber::Int16;
    cells.resize(count);
    states.resize(count);
    target.resize(count * targetSize());
    mod.resize(count);
}

TaggedNumber LogMapData::targetAt(size_t cell) const {
    const EcuRaw raw = EcuRaw::ofBytes(std::span(target).subspan(cell * targetSize(), targetSize()));
    return RawLayout(targetType, quor::ByteOrder::Little).decode(raw);
}

void LogMapData::setTarget(size_t cell, const TaggedNumber& number) {
    for (size_t place = 0; place < targetSize(); ++place)
        target[cell * targetSize() + place] = uint8_t(number.payload >> 8 * place);
}

LogMapRecords::LogMapRecords(const ICalibration& calibration) : calibration(calibration) {}

LogMapRecords::~LogMapRecords() = default;

std::list<LogMapRecords::Record>::iterator LogMapRecords::find(const LogMap* logMap) {
    return std::ranges::find_if(records,
                                [&](const Record& record) { return logMap && record.logMap == logMap; });
}

std::vector<LogMapRecords::Record*> LogMapRecords::all() {
    const Qin* const definition = calibration.definition();
    std::vector<Record*> ordered;
    if (!definition) return ordered;
    for (const LogMap& logMap : definition->items<LogMap>()) {
        dataOf(logMap);
        ordered.push_back(&*find(&logMap));
    }
    for (Record& record : records)
        if (record.logMap && !isListedIn(definition, *record.logMap)) ordered.push_back(&record);
    return ordered;
}

const LogMap* LogMapRecords::findDonor(const LogMap& logMap) const {
    for (const auto& owned : ownedLogMaps)
        if (owned->uuid == logMap.uuid) return owned.get();
    const LogMap* last = nullptr;
    for (const auto& owned : ownedLogMaps) {
        if (!logMap.answersTo(owned->name())) continue;
        last = owned.get();
        if (last->settings() == logMap.settings()) break;
    }
    return last;
}

LogMapData& LogMapRecords::add(const LogMap& logMap) {
    LogMapData& data = records.emplace_back(&logMap).data;
    data.fitTo(logMap, calibration);
    return data;
}

LogMapData& LogMapRecords::dataOf(const LogMap& logMap) {
    if (const auto known = find(&logMap); known != records.end()) {
        // An option may have made the axes longer.
        if (known->data.cells.size() < logMap.elementCount(&calibration))
            known->data.fitTo(logMap, calibration);
        return known->data;
    }
    const auto given = find(findDonor(logMap));
    const bool takesOver =
        given != records.end() && given->logMap->shape(&calibration) == logMap.shape(&calibration);
    LogMapData& data = add(logMap);
    if (!takesOver) return data;
    data = given->data;
    if (given->logMap->settings() == logMap.settings()) records.erase(given);
    return data;
}

std::optional<LogMapRecords::CellPlace> LogMapRecords::findCell(const LogMap& logMap, int first, int second) {
    LogMapData& data = dataOf(logMap);
    if (!logMap.baseMap()) return std::nullopt;
    const auto index = logMap.shape(&calibration)
                           .toOffset({uint32_t(first), uint32_t(second)}, IndexMode::LastVariesFastest);
    return index && *index < data.cells.size() ? std::optional(CellPlace{data, size_t(*index)})
                                               : std::nullopt;
}

LogMapData& LogMapRecords::adopt(std::unique_ptr<LogMap> logMap) {
    return add(*ownedLogMaps.emplace_back(std::move(logMap)));
}

void LogMapRecords::copyFrom(LogMapRecords& other) {
    Qin* const definition = calibration.definition();
    for (const Record* const record : other.all()) {
        const LogMap& original = *record->logMap;
        if (isListedIn(other.calibration.definition(), original)) {
            dataOf(*definition->at<LogMap>(original.index())) = record->data;
        } else {
            auto copy = std::make_unique<LogMap>(original);
            copy->setDefinition(definition);
            adopt(std::move(copy)) = record->data;
        }
    }
}

} // namespace quorcom
