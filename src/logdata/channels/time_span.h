#pragma once

#include <cstdint>

#include "framework/base/string.h"

namespace qtr {

/// Nanoseconds. A time counts from the start of its log.
using LogTime = int64_t;

constexpr LogTime nanosecondsPerSecond = 1'000'000'000;

/// No logger records for a week. If a log seems longer, its clock has been set, or the file is damaged.
constexpr LogTime longestLog = 7 * 24 * 3600 * nanosecondsPerSecond;

constexpr double secondsOf(LogTime time) {
    return double(time) / double(nanosecondsPerSecond);
}

/// A duration in days, hours, minutes and so on.
struct TimeSpanParts {
    bool negative = false;
    int32_t days = 0, hours = 0, minutes = 0, seconds = 0, nanoseconds = 0;

    static TimeSpanParts fromNanoseconds(LogTime time);

    uint32_t milliseconds() const { return uint32_t(nanoseconds / 1'000'000); }
    /// Returns a text such as "-1d2:03:04.500". Leading days and hours that are 0 are left out. Further
    /// decimals are cut off.
    quor::String toText(int decimals) const;
};

/// Returns a text with this many decimals, but at most six. If `decimals` is negative, the text has all
/// decimals that the duration needs, but at least three.
quor::String formatDuration(LogTime duration, int decimals = -1);

} // namespace qtr
