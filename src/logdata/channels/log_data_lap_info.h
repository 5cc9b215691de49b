#pragma once

#include <vector>

#include "logdata/channels/log_data_marker_info.h"

namespace qtr {

struct LogTimeRange {
    LogTime start = 0, end = 0;

    bool operator==(const LogTimeRange&) const = default;
};

/// The laps of a log. They must not change once they are shared.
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

    /// Returns the lap at this time; -1 if there are no laps.
    int lapAt(LogTime time) const;
    /// Null if there is no such lap.
    const Lap* findLap(int64_t lap) const {
        return lap >= 0 && lap < std::ssize(laps) ? &laps[size_t(lap)] : nullptr;
    }
    /// Returns the range of a lap, or of the log for `wholeLog`. Both times are 0 if there is no such lap.
    LogTimeRange lapRange(int lap) const;
};

/// Builds the laps from sorted markers. Enabled markers that don't end a lap become splits.
LogDataLapInfo buildLapTable(const LogDataMarkerInfo& markers, uint8_t lapBeacon, LogTime endTime);

} // namespace qtr
