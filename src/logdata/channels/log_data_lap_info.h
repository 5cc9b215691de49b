#pragma once

#include <vector>

#include "logdata/channels/log_data_marker_info.h"

namespace qtr {

struct LogTimeRange {
    LogTime start = 0, end = 0;

    bool operator==(const LogTimeRange&) const = default;
};

/// The laps of a log. Once others have it, nobody changes it.
struct LogDataLapInfo {
    struct ReferencePoint {
        double offset = 0; ///< metres from the lap's start
        LogTime time = 0;

        bool operator==(const ReferencePoint&) const = default;
    };
    struct Lap {
        LogTime start = 0, end = 0;
        std::vector<LogTime> splits{};
        std::vector<ReferencePoint> referencePoints{};

        LogTime duration() const { return end - start; }
        bool operator==(const Lap&) const = default;
    };
    static constexpr int wholeLog = -1;

    std::vector<Lap> laps; ///< in the order of their starts
    LogTime endTime = 0;
    int64_t version = 0;

    /// The last lap that has begun by then, or else the first; -1 without laps.
    int lapAt(LogTime time) const;
    /// Null for one that there isn't.
    const Lap* findLap(int64_t lap) const {
        return lap >= 0 && lap < std::ssize(laps) ? &laps[size_t(lap)] : nullptr;
    }
    /// Of a lap or of `wholeLog`, the earlier time first; both are 0 for any other number.
    LogTimeRange lapRange(int lap) const;
};

/// The markers are sorted. Enabled ones that end no lap are splits; behind the last lap's end they count for
/// none, unless there is no other lap.
LogDataLapInfo buildLapTable(const LogDataMarkerInfo& markers, uint8_t lapBeacon, LogTime endTime);

} // namespace qtr
