#pragma once

#include "logdata/evaluation/math_channel.h"

namespace qtr {

class LogDataSource;

/// How to find or calculate a log's distance. Of each list, the first name that the log has is used. Case is
/// ignored.
struct DistanceSettings {
    bool usesDistance = true;
    std::vector<quor::String> distanceNames{};
    bool usesSpeed = true;
    std::vector<quor::String> speedNames{};
    bool usesPosition = true;
    std::vector<quor::String> latitudeNames{}, longitudeNames{};
    std::vector<quor::String> validityNames{}; ///< of a channel that is 0 while the position is invalid

    /// Assumed for channels without units.
    quor::String distanceUnits{}, speedUnits{}, positionUnits{};

    bool operator==(const DistanceSettings&) const = default;
};

struct DistanceChannel {
    quor::RCPtr<LogChannel> channel;       ///< null if the log has no distance
    quor::RCPtr<MathChannel> calculated{}; ///< the same channel if it isn't the log's own, else null
};

/// Returns the log's own distance channel, after marking it as such and giving it units if it has none. If
/// there is none, makes a channel that calculates the distance from the speed or, without a speed, from the
/// positions. Returns no channel if the log's own one has no samples, unless that is a maths channel. Call
/// this without holding any lock.
DistanceChannel prepareDistanceChannel(LogDataSource& source, const DistanceSettings& settings);

} // namespace qtr
