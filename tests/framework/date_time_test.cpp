/*
 * Checks dates kept as a Julian day plus nanoseconds since midnight. The tests build values from
 * civil dates, Unix microseconds and file times, write them through patterns and read them back
 * from compact and month-name texts. Impossible dates have to be refused by an exception or an
 * empty optional, depending on the function.
 */
#include "framework/base/date_time.h"

#include <stdexcept>

#include <gtest/gtest.h>

using quor::DateTime;
using quor::String;

namespace {

// Turns a missing value into "none", so that tables can list successes and refusals alike as plain
// texts.
String compact(const std::optional<DateTime>& value) {
    return value ? quor::formatCompactTimestamp(*value) : String("none");
}

// An empty result means that the text was accepted. Exceptions other than out_of_range pass
// through and fail the test.
std::string failureOf(const String& timestamp) {
    try {
        quor::parseIsoTimestamp(timestamp);
    } catch (const std::out_of_range& exception) {
        return exception.what();
    }
    return "";
}

} // namespace

TEST(DateTime, CountsDaysAndNanoseconds) {
    // One microsecond before 1970 belongs to the day before, Julian day 2440587, at 86,400 s less
    // 1,000 ns. The time part must stay positive for negative input.
    EXPECT_EQ(DateTime::fromUnixMicroseconds(-1), (DateTime{2440587, 86'399'999'999'000}));
    // 1:02:03.004 is 3600 + 120 + 3 = 3723 seconds and 4 milliseconds.
    EXPECT_EQ(DateTime::fromCivil(2000, 1, 1, 1, 2, 3, 4), (DateTime{2451545, 3'723'004'000'000}));
    // A file time of zero yields the default value, which is midnight of 2000-01-01, and not a
    // date in 1601.
    EXPECT_EQ(DateTime::fromFileTime(0), DateTime());
    EXPECT_EQ(compact(DateTime::fromFileTime(132'539'328'000'000'000)), "20210101T000000");
    EXPECT_EQ(DateTime::fromCivil(2024, 2, 29).julianDay + 1, DateTime::fromCivil(2024, 3, 1).julianDay);
    // Month 257 would pass as January if it were cut to a byte before the range check. 2023-02-29
    // needs the leap year rule.
    for (const auto& [year, month, day] : {std::tuple(2024, 2, 30),
                                           {1399, 1, 1},
                                           {10000, 1, 1},
                                           {2023, 2, 29},
                                           {2024, 13, 1},
                                           {2024, 0, 1},
                                           {2024, 1, 0},
                                           {2024, 257, 1}})
        EXPECT_THROW(DateTime::fromCivil(year, month, day), std::out_of_range)
            << year << ' ' << month << ' ' << day;
}

TEST(DateTime, EveryDayOfTheCalendarComesBack) {
    const int64_t first = quor::julianDayFromCivil(std::chrono::year(-32767) / 1 / 1);
    const int64_t last = quor::julianDayFromCivil(std::chrono::year(32767) / 12 / 31);
    // A stride of 997 days covers the whole range in about 24,000 checks.
    for (int64_t day = first; day <= last; day += 997)
        EXPECT_EQ(quor::julianDayFromCivil(quor::civilFromJulianDay(day)), day);
    EXPECT_THROW(quor::civilFromJulianDay(first - 1), std::out_of_range);
    EXPECT_THROW(quor::civilFromJulianDay(last + 1), std::out_of_range);
    // Formatting a day outside the calendar gives an empty text, where the conversion itself
    // throws.
    EXPECT_EQ(quor::formatDateTime({last + 1, 0}), "");
}

// The length of a run of letters picks the form. With 5 ms, f gives 005 and ff gives the
// microseconds 005000; for a zero fraction f shrinks to 0. Runs that are too long, such as ddd or
// MMMMM, yield nothing, and other characters stand for themselves.
TEST(DateTime, FillsPatterns) {
    const DateTime value = DateTime::fromCivil(2026, 3, 5, 9, 7, 8, 5);
    const struct {
        const char* pattern;
        const char* text;
    } cases[] = {
        {"yyyyMMddThhmmss", "20260305T090708"},
        {"y/M/d h:m:s.f", "2026/3/5 9:7:8.005"},
        {"ff fff", "005000 005000"},
        {"MMM MMMM MMMMM|", "Mar March |"},
        {"ddd|hhh|mmm|sss|", "||||"},
        {"HDYS °", "HDYS °"},
    };
    for (const auto& each : cases) EXPECT_EQ(quor::formatDateTime(value, each.pattern), each.text);
    EXPECT_EQ(quor::formatDateTime(value), "5 Mar 2026, 9:07");
    EXPECT_EQ(quor::formatDateTime(DateTime(), "yyyyMMdd f ff"), "20000101 0 000000");
}

TEST(DateTime, ReadsCompactTimestamps) {
    EXPECT_EQ(quor::parseIsoTimestamp("20261216T190509 "), DateTime::fromCivil(2026, 12, 16, 19, 5, 9));
    // Digits after the point are a decimal fraction, so .25 means 250 ms and not 25.
    EXPECT_EQ(quor::parseIsoTimestamp("20261216T190509.25"),
              DateTime::fromCivil(2026, 12, 16, 19, 5, 9, 250));
    for (const char* text : {"", "20261316T190509", "20260230T190509", "20261216 190509", "20261216T1905",
                             "2026", "20261216T240000", "x"})
        EXPECT_EQ(failureOf(text), "Invalid timestamp") << text;
    EXPECT_EQ(failureOf("20261216T190509Z"), "Invalid timestamp suffix");
    EXPECT_FALSE(quor::tryParseIsoTimestamp("20261216T190509Z"));
}

TEST(DateTime, ReadsDatesWithMonthNames) {
    const struct {
        const char* text;
        const char* dayFirst;
        const char* monthFirst;
    } cases[] = {
        {"16 Dec 2026, 19:05", "20261216T190500", "none"},
        {"5/MARCH\\2026", "20260305T000000", "none"},
        {"16 Dec 2026 24:30:59", "20261217T003059", "none"},
        {"December 16 2026", "none", "20261216T000000"},
        {"may-1.2026 1 2 3", "none", "20260501T010203"},
        {"16 Sept 2026", "none", "none"},
        {"31 Jun 2026", "none", "none"},
        {"16 Dec 2026 ", "none", "none"},
        {"16 Dec 20261", "none", "none"},
        {"16 Dec 2026 19", "none", "none"},
        {"16 Dec 2026 19:05:", "none", "none"},
        {"116 Dec 2026", "none", "none"},
        {"", "none", "none"},
    };
    // Each text goes through both parsers, as the order of day and month must not be guessed. Hour
    // 24 runs into the next day: 24:30:59 on the 16th becomes 00:30:59 on the 17th. An hour
    // without minutes is refused.
    for (const auto& each : cases) {
        EXPECT_EQ(compact(quor::parseDayMonthYear(each.text)), each.dayFirst) << each.text;
        EXPECT_EQ(compact(quor::parseMonthDayYear(each.text)), each.monthFirst) << each.text;
    }
    // The default pattern writes no seconds, so only a value of whole minutes can come back equal.
    const DateTime value = DateTime::fromCivil(2026, 3, 5, 9, 7);
    EXPECT_EQ(quor::parseDayMonthYear(quor::formatDateTime(value)), value);
    // A month name of a million letters must end in a plain refusal, which a matcher that recurses
    // for each letter could miss by exhausting the stack.
    EXPECT_FALSE(quor::parseDayMonthYear(String("16 " + std::string(1'000'000, 'x') + " 2026")));
}
