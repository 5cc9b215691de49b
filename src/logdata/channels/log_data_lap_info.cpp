/*
 * Cuts a log into laps at its markers, and looks laps up by time or index.
 */
#include "logdata/channels/log_data_lap_info.h"

#include <algorithm>
#include <utility>

namespace qtr {

int LogDataLapInfo::lapAt(LogTime time) const {
    if (laps.empty()) return -1;
    // Starts of 0, 100 and 200 and a time of 150 give 2 - 1, so lap 1. A time before the first
    // start gives lap 0.
    return std::max(0, int(std::ranges::upper_bound(laps, time, {}, &Lap::start) - laps.begin()) - 1);
}

LogTimeRange LogDataLapInfo::lapRange(int lap) const {
    const Lap* const found = findLap(lap);
    const LogTime start = found ? found->start : 0, end = found ? found->end : lap == wholeLog ? endTime : 0;
    return {std::min(start, end), std::max(start, end)};
}

LogDataLapInfo buildLapTable(const LogDataMarkerInfo& markers, uint8_t lapBeacon, LogTime endTime) {
    LogDataLapInfo table{.endTime = endTime};
    LogDataLapInfo::Lap lap;
    for (const LogMarker& marker : markers) {
        if (!marker.isEnabled) continue;
        if (!marker.endsLap(lapBeacon)) {
            lap.splits.push_back(marker.time);
            continue;
        }
        lap.end = marker.time;
        table.laps.push_back(std::exchange(lap, {.start = marker.time}));
    }
    lap.end = endTime;
    // The last lap stays open: lap ends at 100 and 200 in a log of 250 leave 200 to 250. It keeps
    // its splits only if it is the sole lap.
    if (!table.laps.empty()) lap.splits.clear();
    table.laps.push_back(std::move(lap));
    return table;
}

} // namespace qtr
