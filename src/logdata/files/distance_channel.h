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
    quor::RCPtr<MathChannel> calculated{}; ///< null if `channel` is the log's own
};

/// Returns the log's own distance channel or, if there is none, a new channel that calculates the distance.
/// Call this without holding any lock.
DistanceChannel prepareDistanceChannel(LogDataSource& source, const DistanceSettings& settings);

} // namespace qtr
