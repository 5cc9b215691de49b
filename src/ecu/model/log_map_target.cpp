/*
 * Supplies the target values of a log map's cells from one of two places: a map of the definition,
 * or the calibration. `resolveTargetMap` makes that choice, first in the constructor, and has to
 * run again when the attribute or the maps change. The other methods branch on its result, so that
 * shape, dependencies and values come from the same place.
 */
#include "ecu/model/log_map_target.h"

#include "ecu/model/i_calibration.h"
#include "ecu/model/log_map.h"
#include "ecu/model/map.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/base/log.h"

namespace quorcom {

LogMapTarget::LogMapTarget(const LogMap& owner, Qin* definition)
    : ModelClass(definition, owner.displayName(nullptr)), owner(&owner) {
    resolveTargetMap();
}

const Map* LogMapTarget::targetMap() const {
    return static_cast<const Map*>(map.get());
}

// Both shapes are those in the current calibration, as null is passed. The result becomes the
// middle of the log message: for a log map of 8 by 16 cells and a map of 8 by 12, it is "axis 1
// size".
String LogMapTarget::mismatchOf(const Map& candidate) const {
    const Dimensions wanted = owner->shape(nullptr), found = candidate.shape(nullptr);
    if (wanted.size() != found.size()) return "dimensionality";
    for (uint32_t index = 0; index < wanted.size(); ++index)
        if (wanted[index] != found[index]) return "axis " + quor::toString(index) + " size";
    return {};
}

void LogMapTarget::resolveTargetMap() {
    const String wanted = owner->attribute("target_map");
    if (!wanted.empty() && map && map->definition() == definition() && map->displayName(nullptr) == wanted)
        return;
    const Map* const found = definition() && !wanted.empty() ? definition()->find<Map>(wanted) : nullptr;
    const String mismatch = found ? mismatchOf(*found) : String();
    // A map that wasn't found has no mismatch either, so `map` becomes null without a message. In
    // both cases the calibration holds the targets.
    map = mismatch.empty() ? found : nullptr;
    if (!mismatch.empty())
        quor::logging::Log::writeError("LogMapTarget: Target map '", wanted, "' ", mismatch,
                                       " does not match log map '", owner->displayName(nullptr), "'.");
}

ForwardingItem::Source LogMapTarget::sourceFor(const Dimensions& position) const {
    return map ? Source{map.get(), position} : Source{owner->logParameter()};
}

const MetaObject& LogMapTarget::shapedLike() const {
    return map ? *map : *owner;
}

// Index 0 goes to the base class, 1 is the log map, 2 the target map, and the map's own
// dependencies start at 3. If the map has 4 of them, the count is 7, and index 6 asks the map for
// its index 3.
int LogMapTarget::dependencyCount(const ICalibration* calibration) const {
    return map ? map->dependencyCount(calibration) + 3 : 2;
}

const MetaObject* LogMapTarget::getDependency(int index, const ICalibration* calibration) const {
    if (index < 1) return QinItem::getDependency(index, calibration);
    if (index == 1) return owner;
    return index > 2 && map ? map->getDependency(index - 3, calibration) : map.get();
}

uint32_t LogMapTarget::dimensionCount(const ICalibration* calibration) const {
    return shapedLike().dimensionCount(calibration);
}

const MetaObject* LogMapTarget::dimension(uint32_t index, const ICalibration* calibration) const {
    return shapedLike().dimension(index, calibration);
}

uint32_t LogMapTarget::elementCount(const ICalibration* calibration) const {
    return shapedLike().elementCount(calibration);
}

bool LogMapTarget::isWritable(const ICalibration* calibration) const {
    return shapedLike().isWritable(calibration);
}

Reading<TaggedNumber> LogMapTarget::readRaw(const Dimensions& position,
                                            const ICalibration* calibration) const {
    if (map) return map->readRaw(position, calibration);
    calibration = calibrationOr(calibration);
    if (!calibration) return {};
    // The calibration finds a target by two coordinates. A cell without a target gives the empty
    // number.
    return {calibration->getLogMapTarget(*owner, int(position[0]), int(position[1])).value_or(TaggedNumber()),
            0};
}

bool LogMapTarget::writeRaw(const TaggedNumber& raw, const Dimensions& position, ByteState state,
                            ICalibration* calibration) const {
    if (map) return map->writeRaw(raw, position, state, calibration);
    calibration = calibrationOr(calibration);
    return calibration && calibration->setLogMapTarget(*owner, int(position[0]), int(position[1]), raw);
}

} // namespace quorcom
