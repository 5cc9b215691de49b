#pragma once

#include <vector>

#include "framework/base/date_time.h"
#include "framework/base/uuid.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// Means that there is no lap beacon: no marker ends a lap.
constexpr uint8_t noLapBeacon = 255;

/// A marked moment of a log: the car has passed a beacon, or somebody has set the marker.
struct LogMarker {
    int32_t kind = 0; ///< 0 to 3, or a higher number from newer loggers; 255 if unknown
    LogTime time = 0;
    uint8_t beacon = 0;
    bool isEnabled = true; ///< disabled markers are ignored
    bool isVisible = true;
    bool isSplit = false; ///< the marker divides a lap, and doesn't end one
    quor::String name, comment;
    quor::DateTime clock{};               ///< date and time; not set if the log doesn't have them
    LogTime splitTime = 0, lapTime = 0;   ///< since the lap's start; set by `timeMarkers`
    quor::Uuid id = quor::Uuid::create(); ///< used by `stf::LapMarks` to find the marker's item

    bool endsLap(uint8_t lapBeacon) const {
        return isEnabled && !isSplit && beacon == lapBeacon && beacon != noLapBeacon;
    }
    bool operator==(const LogMarker&) const = default;
};

/// The markers of a log, sorted. They must not change once they are shared.
using LogDataMarkerInfo = std::vector<LogMarker>;

void sortMarkers(LogDataMarkerInfo& markers);
/// Sets the markers' split and lap times.
void timeMarkers(LogDataMarkerInfo& markers, uint8_t lapBeacon);

} // namespace qtr
