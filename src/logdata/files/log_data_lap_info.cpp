/*
 * Looks up laps by time, and time ranges by lap.
 */
#include "logdata/files/log_data_lap_info.h"

#include <algorithm>

namespace qtr {

int LogDataLapInfo::lapAt(LogTime time) const {
    if (laps.empty()) return -1;
    // With starts 0, 100 and 200, time 100 gives 2 - 1 = 1, and a time before the first start
    // gives 0.
    return std::max(0, int(std::ranges::upper_bound(laps, time, {}, &Lap::start) - laps.begin()) - 1);
}

LogTimeRange LogDataLapInfo::lapRange(int lap) const {
    const Lap* const found = findLap(lap);
    const LogTime start = found ? found->start : 0, end = found ? found->end : lap == wholeLog ? endTime : 0;
    return {std::min(start, end), std::max(start, end)};
}

} // namespace qtr
