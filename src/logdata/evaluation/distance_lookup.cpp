/*
 * Converts times to metres and metres to times by reading one distance channel through two
 * readers. `bind` sets up both with the same scaling to metres. `distanceAt` uses one and
 * `timeAtDistance` the other, so that alternating calls, as in `setReferencePoints`, don't move
 * each other's cursor. The cursor also carries information between calls: a search for a greater
 * distance continues from where the last one ended.
 */
#include "logdata/evaluation/distance_lookup.h"

#include <algorithm>

#include "framework/units/unit_system.h"

namespace qtr {

void DistanceLookup::bind(const quor::RCPtr<LogChannel>& channel) {
    byTime = MathChannelReader(channel, MathChannelReader::Leading::Omitted);
    if (channel) {
        const auto toMetres = channel->unitSystem()->convert(channel->info()->units(), {"m", "distance"});
        // Units that can't be converted to metres get the default scaling.
        byTime.scaling = toMetres.value_or(quor::units::UnitScaling());
    }
    byDistance = byTime;
}

bool DistanceLookup::isUsable() const {
    return channel() && !channel()->isClosing();
}

double DistanceLookup::distanceAt(LogTime time) {
    if (!isUsable()) return 0;
    const quor::TaggedNumber metres = byTime.valueAtTime(std::max(time, byTime.timeOfIndex(0)));
    if (metres.tag != quor::TaggedNumber::None) return metres.toDouble();
    // No value at this time: the last sample stands in.
    return byTime.seekLast() ? realOfSample(byTime.valueAtCursor()) : 0;
}

void DistanceLookup::setReferencePoints(LogDataLapInfo& info, std::span<const double> metres) {
    for (LogDataLapInfo::Lap& lap : info.laps) {
        lap.referencePoints.clear();
        for (size_t index = 0; index < metres.size() && isUsable(); ++index)
            lap.referencePoints.push_back(
                {metres[index], timeAtDistance(distanceAt(lap.start) + metres[index])});
    }
}

LogTime DistanceLookup::timeAtDistance(double metres) {
    if (!isUsable()) return 0;
    MathChannelReader& reader = byDistance;
    const auto metresHere = [&] { return realOfSample(reader.valueAtCursor()); };
    if (metresHere() == metres) return reader.timeAtCursor();

    uint64_t estimate = channel()->lookupValue(reader.scaling.inverse().apply(metres)).value_or(0);
    // The index gives only a rough start, so a cursor that is already further on but still short
    // of the target is preferred.
    if (metres > metresHere()) estimate = std::max(estimate, reader.position());
    if (!reader.seek(estimate)) return 0;
    for (;;) {
        const uint64_t index = reader.position();
        const LogTime time = reader.timeAtCursor();
        const double before = metresHere();
        if (before >= metres) return time;
        const bool hasNext = reader.advance(1);
        const double after = metresHere();
        // Steps on until the next sample lies beyond the target. With 100 m at time 10 and 104 m
        // at time 18, a target of 101 m gives part 0.25 and time 12.
        if (hasNext && !(after > metres)) continue;
        const auto interval = double(reader.timeAtCursor() - time);
        reader.seek(index); // the next search is often for a slightly greater distance
        const double part = (metres - before) / (after - before);
        return hasNext && part > 0 ? time + LogTime(part * interval) : time;
    }
}

} // namespace qtr
