/*
 * Works out where a layer begins in time and distance, and looks up the distances at the ends of
 * its laps when they are first asked for. Both use the layer's distance lookup, so `align` needs
 * its channel in place if the layer is shifted by distance.
 */
#include "logdata/evaluation/math_layer.h"

#include "maths/math_errors.h"

namespace qtr {

bool MathLayer::operator==(const MathLayer& other) const {
    return source == other.source && id == other.id && startTime == other.startTime &&
           timeShift == other.timeShift && distanceShift == other.distanceShift;
}

MathLayer makeLayer(ILogDataSource* source) {
    return {.source = source, .laps = source ? source->currentLapInfo() : nullptr};
}

void throwInvalidDistanceChannel(size_t layerNumber) {
    throw MathVMException(quor::translate("Invalid distance channel on layer %0").arg(layerNumber));
}

void MathLayerState::align(LogTime mainStart, size_t number) {
    alignedStart = startTime + timeShift;
    // The time shift acts first: the distance shift is added to the distance at the time already
    // shifted.
    startDistance = distanceLookup.distanceAt(alignedStart) + distanceShift;
    if (distanceShift != 0) {
        if (!distanceLookup.channel()) throwInvalidDistanceChannel(number);
        // Converts back to time, so that both members describe the same point.
        alignedStart = distanceLookup.timeAtDistance(startDistance);
    }
    timeOffset = alignedStart - mainStart;
}

std::pair<double, double> MathLayerState::distancesOf(int lap) {
    const LogDataLapInfo::Lap* const found = findLap(lap);
    if (!found) return {};
    lapDistances.resize(laps->laps.size());
    auto& known = lapDistances[size_t(lap)];
    // Looked up once per lap and then kept, even if the distance lookup changes later.
    if (!known) known = {distanceLookup.distanceAt(found->start), distanceLookup.distanceAt(found->end)};
    return *known;
}

} // namespace qtr
