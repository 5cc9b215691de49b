/*
 * Splits durations into days, hours and smaller parts, with the sign kept apart, and writes them
 * as text.
 */
#include "logdata/channels/time_span.h"

#include <algorithm>

#include "framework/base/format_text.h"
#include "framework/base/narrow_cast.h"

namespace qtr {

TimeSpanParts TimeSpanParts::fromNanoseconds(LogTime time) {
    // Negating in unsigned arithmetic also works for the lowest int64_t, whose absolute value
    // doesn't fit LogTime.
    const uint64_t length = time < 0 ? 0 - uint64_t(time) : uint64_t(time);
    const uint64_t seconds = length / nanosecondsPerSecond;
    // 93784 seconds give 1 day, 2 hours, 3 minutes and 4 seconds.
    return {.negative = time < 0,
            .days = int32_t(seconds / 86400),
            .hours = int32_t(seconds / 3600 % 24),
            .minutes = int32_t(seconds / 60 % 60),
            .seconds = int32_t(seconds % 60),
            .nanoseconds = int32_t(length % nanosecondsPerSecond)};
}

quor::String TimeSpanParts::toText(int decimals) const {
    std::string text = negative ? "-" : "";
    if (days != 0) text += quor::formatText("%dd", days);
    if (days != 0 || hours != 0) text += quor::formatText("%d:", hours);
    text += quor::formatText("%02d:%02d", minutes, seconds);
    if (decimals == 0) return text;
    std::string fraction = quor::formatText("%09d", nanoseconds);
    // Cuts the nine digits, or pads them with zeros if more are wanted.
    fraction.resize(quor::narrow_cast<uint8_t>(decimals), '0');
    return text + "." + fraction;
}

quor::String formatDuration(LogTime duration, int decimals) {
    const TimeSpanParts parts = TimeSpanParts::fromNanoseconds(duration);
    if (decimals >= 0) return parts.toText(std::min(decimals, 6));
    int needed = 9;
    // Drops trailing zeros, but keeps three decimals: 1250000 ns needs five, shown as 00125.
    for (int32_t rest = parts.nanoseconds; needed > 3 && rest % 10 == 0; rest /= 10) --needed;
    return parts.toText(needed);
}

} // namespace qtr
