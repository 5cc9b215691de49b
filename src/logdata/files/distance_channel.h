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

    /// The units of channels that have none.
    quor::String distanceUnits{}, speedUnits{}, positionUnits{};

    bool operator==(const DistanceSettings&) const = default;
};

struct DistanceChannel {
    quor::RCPtr<LogChannel> channel;       ///< null if the log has no distance
    quor::RCPtr<MathChannel> calculated{}; ///< the same channel if it is calculated, else null
};

/// Returns the log's recorded distance, after marking it as the distance channel and giving it units if it
/// has none. Without one, makes a channel that calculates the distance from the speed or, without a speed,
/// from the positions. If the recorded channel has no samples, returns none. Call this without holding any
/// lock.
DistanceChannel prepareDistanceChannel(LogDataSource& source, const DistanceSettings& settings);

} // namespace qtr
