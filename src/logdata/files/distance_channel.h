#pragma once

#include "logdata/evaluation/math_channel.h"

namespace qtr {

class LogDataSource;

/// Where a log's distance may come from. Of each list of names, the first channel that the log has counts,
/// whatever its case.
struct DistanceSettings {
    bool usesDistance = true;
    std::vector<quor::String> distanceNames{};
    bool usesSpeed = true;
    std::vector<quor::String> speedNames{};
    bool usesPosition = true;
    std::vector<quor::String> latitudeNames{}, longitudeNames{};
    std::vector<quor::String> validityNames{}; ///< of a channel that tells whether there is a position

    /// Those of channels that tell none.
    quor::String distanceUnits{}, speedUnits{}, positionUnits{};

    bool operator==(const DistanceSettings&) const = default;
};

struct DistanceChannel {
    quor::RCPtr<LogChannel> channel;       ///< null without any
    quor::RCPtr<MathChannel> calculated{}; ///< the same one, unless the log has recorded it
};

/// A recorded distance, or else one that is calculated from the speed or from the positions, whichever the
/// log has first. One that has no samples ends the search. No lock may be held.
DistanceChannel findDistanceChannel(LogDataSource& source, const DistanceSettings& settings);

} // namespace qtr
