#pragma once

#include <chrono>
#include <compare>
#include <cstdint>
#include <optional>
#include <string_view>

#include "framework/base/string.h"

namespace quor {

/// A date of the Gregorian calendar and a time of day, without a time zone. The default value is "not set".
struct DateTime {
    /// Days since the start of the Julian period: 1970-01-01 is day 2440588.
    int64_t julianDay = 0;
    /// Nanoseconds since midnight.
    int64_t timeOfDay = 0;

    /// Creates a value from its parts. Throws std::out_of_range unless the date exists and its year lies
    /// between 1400 and 9999. The time isn't checked.
    static DateTime fromCivil(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
                              int millisecond = 0);
    /// Converts microseconds since 1970-01-01.
    static DateTime fromUnixMicroseconds(int64_t count);
    /// Converts steps of 100 nanoseconds since 1601-01-01. 0 gives a value that is not set.
    static DateTime fromFileTime(uint64_t steps);
    /// Returns the present second in UTC.
    static DateTime now();
    /// Returns the present second of the local clock.
    static DateTime localNow();

    auto operator<=>(const DateTime&) const = default;
};

/// The file time of 1970-01-01, in steps of 100 nanoseconds since 1601-01-01.
constexpr int64_t fileTimeOffset = 116'444'736'000'000'000;

/// Returns the present, in steps of 100 nanoseconds since 1601-01-01 UTC.
uint64_t fileTimeNow();

/// These convert a date to its Julian day, and back. They throw std::out_of_range if the date doesn't exist,
/// or lies outside of the calendar's range.
int64_t julianDayFromCivil(std::chrono::year_month_day date);
std::chrono::year_month_day civilFromJulianDay(int64_t julianDay);

/// Returns a text such as "5 Mar 2026, 9:07". A value that is not set counts as 2000-01-01.
String formatDateTime(const DateTime& value);
/// Formats a value by a pattern. All characters stay as they are, except runs of these letters:
///
///     y     year                        h hh  hour, 0 to 23
///     M MM  month as a number           m mm  minute
///     MMM   month as "Mar"              s ss  second
///     MMMM  month as "March"            f     decimals of the second, without zeros at the end
///     d dd  day                         ff    microseconds, six digits
///
/// With a doubled letter, a number has at least two digits.
String formatDateTime(const DateTime& value, std::string_view pattern);
String formatNow();
String formatLocalNow();
/// Returns a text such as "20260305T090700".
String formatCompactTimestamp(const DateTime& value);

/// Reads a text that `formatCompactTimestamp` has written, also with decimals of the second. Throws
/// std::out_of_range for any other text.
DateTime parseIsoTimestamp(const String& text);
std::optional<DateTime> tryParseIsoTimestamp(const String& text);
/// Reads a date such as "16 Dec 2026, 19:05:09", with or without a time. Months have English names.
std::optional<DateTime> parseDayMonthYear(const String& text);
/// Reads a date such as "December 16 2026" in the same way.
std::optional<DateTime> parseMonthDayYear(const String& text);
/// Returns 1 to 12 for an English month or its first three letters, in any case; otherwise 0.
int monthFromName(const String& name);

} // namespace quor
