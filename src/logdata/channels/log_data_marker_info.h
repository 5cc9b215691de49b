#pragma once

#include <vector>

#include "framework/base/date_time.h"
#include "framework/base/uuid.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// In place of a lap beacon: no marker ends a lap.
constexpr uint8_t noLapBeacon = 255;

/// A moment of a log: a beacon was passed, or somebody marked it.
struct LogMarker {
    int32_t kind = 0; ///< 0 to 3, or what newer loggers tell; 255 when unknown
    LogTime time = 0;
    uint8_t beacon = 0;
    bool isEnabled = true; ///< others don't count
    bool isVisible = true;
    bool isSplit = false; ///< it divides a lap, and ends none
    quor::String name, comment;
    quor::DateTime clock{};               ///< not set where the log doesn't tell
    LogTime splitTime = 0, lapTime = 0;   ///< since the lap's start; `timeMarkers` finds them
    quor::Uuid id = quor::Uuid::create(); ///< that of its record in the file

    bool endsLap(uint8_t lapBeacon) const {
        return isEnabled && !isSplit && beacon == lapBeacon && beacon != noLapBeacon;
    }
    bool operator==(const LogMarker&) const = default;
};

/// The markers of a log, sorted. Once others have them, nobody changes them.
using LogDataMarkerInfo = std::vector<LogMarker>;

/// By their times; the order of equal ones stays.
void sortMarkers(LogDataMarkerInfo& markers);
/// The first lap's end has the lap time 0, as have the splits before it.
void timeMarkers(LogDataMarkerInfo& markers, uint8_t lapBeacon);

} // namespace qtr
