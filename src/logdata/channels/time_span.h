#pragma once

#include <cstdint>

#include "framework/base/string.h"

namespace qtr {

/// Nanoseconds: since the start of a log, or from one of its moments to another.
using LogTime = int64_t;

constexpr LogTime nanosecondsPerSecond = 1'000'000'000;

/// No logger records for a week. What claims to be longer had its clock set, or is damaged.
constexpr LogTime longestLog = 7 * 24 * 3600 * nanosecondsPerSecond;

constexpr double secondsOf(LogTime time) {
    return double(time) / double(nanosecondsPerSecond);
}

/// A time as a clock shows it.
struct TimeSpanParts {
    bool negative = false;
    int32_t days = 0, hours = 0, minutes = 0, seconds = 0, nanoseconds = 0;

    static TimeSpanParts fromNanoseconds(LogTime time);

    uint32_t milliseconds() const { return uint32_t(nanoseconds / 1'000'000); }
    /// As "-1d2:03:04.500", with days and hours only where there are some. Further decimals are cut off.
    /// Throws quor::narrow_cast_error for more than 255.
    quor::String toText(int decimals) const;
};

/// With up to six decimals. A negative number asks for all that the duration has, and three at least.
quor::String formatDuration(LogTime duration, int decimals = -1);

} // namespace qtr
