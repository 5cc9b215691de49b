/*
 * Sorts the markers of a log and measures them from the latest lap end, which needs them in the
 * order of time.
 */
#include "logdata/channels/log_data_marker_info.h"

#include <algorithm>
#include <optional>
#include <tuple>

namespace qtr {

void sortMarkers(LogDataMarkerInfo& markers) {
    std::ranges::stable_sort(markers, {}, [](const LogMarker& marker) {
        return std::tie(marker.time, marker.kind, marker.beacon, marker.isEnabled, marker.isVisible,
                        marker.isSplit, marker.clock, marker.name, marker.comment);
    });
}

void timeMarkers(LogDataMarkerInfo& markers, uint8_t lapBeacon) {
    std::optional<LogTime> lapStart;
    for (LogMarker& marker : markers) {
        // Before the first lap end there is no start, so the time is 0. With lap ends at 100 and
        // 190, a split at 130 gets 30 and the second lap end 90.
        const LogTime sinceStart = marker.time - lapStart.value_or(marker.time);
        const bool endsLap = marker.endsLap(lapBeacon);
        marker.splitTime = marker.isEnabled && marker.isSplit ? sinceStart : 0;
        marker.lapTime = endsLap ? sinceStart : 0;
        if (endsLap) lapStart = marker.time;
    }
}

} // namespace qtr
