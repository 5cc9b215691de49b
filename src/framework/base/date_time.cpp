#include "framework/base/date_time.h"

#include <algorithm>
#include <ctime>
#include <stdexcept>
#include <string>

namespace quor {

namespace {

using std::chrono::days;
using std::chrono::sys_days;
using std::chrono::year_month_day;

constexpr int64_t unixEpochDay = 2440588;
constexpr int64_t nanosecondsPerDay = 86'400'000'000'000;

constexpr sys_days firstDay =
    year_month_day(std::chrono::year::min(), std::chrono::January, std::chrono::day(1));
constexpr sys_days lastDay =
    year_month_day(std::chrono::year::max(), std::chrono::December, std::chrono::day(31));

constexpr std::string_view monthNames[] = {"January",   "February", "March",    "April",
                                           "May",       "June",     "July",     "August",
                                           "September", "October",  "November", "December"};

year_month_day civil(int year, int month, int day) {
    return year_month_day(std::chrono::year(year), std::chrono::month(month), std::chrono::day(day));
}

std::string padded(int64_t number, size_t width) {
    const std::string digits = std::to_string(number);
    return std::string(width - std::min(width, digits.size()), '0') + digits;
}

struct Fields {
    year_month_day date;
    int64_t hour;
    int64_t minute;
    int64_t second;
    int64_t microsecond;
};

Fields split(const DateTime& value) {
    const year_month_day date = value.julianDay ? civilFromJulianDay(value.julianDay) : civil(2000, 1, 1);
    const int64_t seconds = value.timeOfDay / 1'000'000'000;
    return {date, seconds / 3600, seconds / 60 % 60, seconds % 60, value.timeOfDay / 1000 % 1'000'000};
}

std::string monthText(unsigned month, size_t length) {
    if (length <= 2) return padded(month, length);
    if (length > 4) return {};
    const std::string_view name = monthNames[month - 1];
    return std::string(length == 3 ? name.substr(0, 3) : name);
}

std::string decimalsText(int64_t microsecond, size_t length) {
    std::string digits = padded(microsecond, 6);
    if (length == 1) digits.resize(std::max<size_t>(1, digits.find_last_not_of('0') + 1));
    return digits;
}

std::string fieldText(const Fields& fields, char letter, size_t length) {
    const auto number = [length](int64_t value) {
        return length <= 2 ? padded(value, length) : std::string();
    };
    switch (letter) {
        case 'y':
            return std::to_string(static_cast<int>(fields.date.year()));
        case 'M':
            return monthText(static_cast<unsigned>(fields.date.month()), length);
        case 'd':
            return number(static_cast<unsigned>(fields.date.day()));
        case 'h':
            return number(fields.hour);
        case 'm':
            return number(fields.minute);
        case 's':
            return number(fields.second);
        case 'f':
            return decimalsText(fields.microsecond, length);
        default:
            return std::string(length, letter);
    }
}

constexpr std::string_view blanks = " \t\n\v\f\r";
constexpr std::string_view dateSeparators = ",-./\\ \t\n\v\f\r";
constexpr std::string_view timeSeparators = ": \t\n\v\f\r";

/// Reads a text part by part from its beginning.
class Scanner {
  public:
    explicit Scanner(std::string_view text) : rest(text) {}

    bool atEnd() const { return rest.empty(); }

    bool skip(char character) {
        if (!rest.starts_with(character)) return false;
        rest.remove_prefix(1);
        return true;
    }
    bool skipAnyOf(std::string_view characters) {
        return !take(std::min(rest.find_first_not_of(characters), rest.size())).empty();
    }
    std::string_view until(std::string_view characters) {
        return take(std::min(rest.find_first_of(characters), rest.size()));
    }
    std::string_view digits(size_t atMost) {
        const std::string_view window = rest.substr(0, atMost);
        return take(std::min(window.find_first_not_of("0123456789"), window.size()));
    }
    /// Returns -1 if there is no digit.
    int number(size_t digitsAtMost) {
        const std::string_view found = digits(digitsAtMost);
        int value = found.empty() ? -1 : 0;
        for (const char digit : found) value = value * 10 + (digit - '0');
        return value;
    }

  private:
    std::string_view take(size_t length) {
        const std::string_view taken = rest.substr(0, length);
        rest.remove_prefix(length);
        return taken;
    }

    std::string_view rest;
};

struct TimeText {
    int hour = 0;
    int minute = 0;
    int second = 0;
};

// Reads the time that follows the year.
std::optional<TimeText> scanTime(Scanner& scanner) {
    TimeText time;
    if (scanner.atEnd()) return time;
    if (!scanner.skipAnyOf(dateSeparators)) return std::nullopt;
    time.hour = scanner.number(2);
    if (!scanner.skipAnyOf(timeSeparators)) return std::nullopt;
    time.minute = scanner.number(2);
    if (scanner.skipAnyOf(timeSeparators)) time.second = scanner.number(2);
    if (!scanner.atEnd() || std::min({time.hour, time.minute, time.second}) < 0) return std::nullopt;
    return time;
}

std::optional<DateTime> scanDate(const String& text, bool dayFirst) {
    const std::string utf8 = text.toUtf8();
    Scanner scanner(utf8);
    int day = 0;
    int month = 0;
    for (const bool isDay : {dayFirst, !dayFirst}) {
        if (isDay)
            day = scanner.number(2);
        else
            month = monthFromName(scanner.until(dateSeparators));
        if (!scanner.skipAnyOf(dateSeparators)) return std::nullopt;
    }
    const std::string_view year = scanner.digits(4);
    const std::optional<TimeText> time = scanTime(scanner);
    if (day < 0 || month == 0 || year.size() < 4 || !time) return std::nullopt;
    try {
        DateTime value =
            DateTime::fromCivil(Scanner(year).number(4), month, day, time->hour, time->minute, time->second);
        value.julianDay += value.timeOfDay / nanosecondsPerDay;
        value.timeOfDay %= nanosecondsPerDay;
        return value;
    } catch (const std::out_of_range&) {
        return std::nullopt;
    }
}

int64_t scanMicroseconds(Scanner& scanner) {
    if (!scanner.skip('.')) return 0;
    std::string digits(scanner.digits(6));
    digits.resize(6, '0');
    return std::stoll(digits);
}

} // namespace

DateTime DateTime::fromCivil(int year, int month, int day, int hour, int minute, int second,
                             int millisecond) {
    const bool inRange = year >= 1400 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 && day <= 31;
    if (!inRange) throw std::out_of_range("Invalid Gregorian date");
    const int64_t minutes = int64_t{hour} * 60 + minute;
    const int64_t milliseconds = minutes * 60'000 + int64_t{second} * 1'000 + millisecond;
    return {julianDayFromCivil(civil(year, month, day)), milliseconds * 1'000'000};
}

DateTime DateTime::fromUnixMicroseconds(int64_t count) {
    const std::chrono::microseconds time(count);
    const days day = std::chrono::floor<days>(time);
    return {day.count() + unixEpochDay, std::chrono::nanoseconds(time - day).count()};
}

DateTime DateTime::fromFileTime(uint64_t steps) {
    return steps ? fromUnixMicroseconds(static_cast<int64_t>(steps / 10) - fileTimeOffset / 10) : DateTime();
}

DateTime DateTime::now() {
    const auto second = std::chrono::floor<std::chrono::seconds>(std::chrono::system_clock::now());
    return fromUnixMicroseconds(std::chrono::microseconds(second.time_since_epoch()).count());
}

DateTime DateTime::localNow() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    if (!localtime_r(&now, &local)) throw std::out_of_range("Cannot determine local time");
    return fromCivil(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min,
                     local.tm_sec);
}

uint64_t fileTimeNow() {
    using Steps = std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<Steps>(now).count() + fileTimeOffset;
}

int64_t julianDayFromCivil(year_month_day date) {
    if (!date.ok()) throw std::out_of_range("Invalid Gregorian date");
    return sys_days(date).time_since_epoch().count() + unixEpochDay;
}

year_month_day civilFromJulianDay(int64_t julianDay) {
    constexpr int64_t first = firstDay.time_since_epoch().count() + unixEpochDay;
    constexpr int64_t last = lastDay.time_since_epoch().count() + unixEpochDay;
    if (julianDay < first || julianDay > last) throw std::out_of_range("Julian day outside calendar range");
    return sys_days(days(julianDay - unixEpochDay));
}

String formatDateTime(const DateTime& value) {
    return formatDateTime(value, "d MMM y, h:mm");
}

String formatDateTime(const DateTime& value, std::string_view pattern) try {
    const Fields fields = split(value);
    std::string text;
    while (!pattern.empty()) {
        const char letter = pattern.front();
        const size_t length = std::min(pattern.find_first_not_of(letter), pattern.size());
        text += fieldText(fields, letter, length);
        pattern.remove_prefix(length);
    }
    return String(text);
} catch (const std::out_of_range&) {
    return String();
}

String formatNow() {
    return formatDateTime(DateTime::now());
}

String formatLocalNow() {
    return formatDateTime(DateTime::localNow());
}

String formatCompactTimestamp(const DateTime& value) {
    return formatDateTime(value, "yyyyMMddThhmmss");
}

DateTime parseIsoTimestamp(const String& text) {
    const std::string utf8 = text.toUtf8();
    Scanner scanner(utf8);
    const int year = scanner.number(4);
    const int month = scanner.number(2);
    const int day = scanner.number(2);
    const bool hasTime = scanner.skip('T');
    const int hour = scanner.number(2);
    const int minute = scanner.number(2);
    const int second = scanner.number(2);
    const bool numbers = std::min({year, month, day, hour, minute, second}) >= 0;
    if (!hasTime || !numbers || !civil(year, month, day).ok() || hour > 23 || minute > 59 || second > 59)
        throw std::out_of_range("Invalid timestamp");

    const int64_t microseconds = scanMicroseconds(scanner);
    scanner.skipAnyOf(blanks);
    if (!scanner.atEnd()) throw std::out_of_range("Invalid timestamp suffix");
    const int64_t seconds = (int64_t{hour} * 60 + minute) * 60 + second;
    return {julianDayFromCivil(civil(year, month, day)), (seconds * 1'000'000 + microseconds) * 1'000};
}

std::optional<DateTime> tryParseIsoTimestamp(const String& text) try {
    return parseIsoTimestamp(text);
} catch (const std::out_of_range&) {
    return std::nullopt;
}

std::optional<DateTime> parseDayMonthYear(const String& text) {
    return scanDate(text, true);
}

std::optional<DateTime> parseMonthDayYear(const String& text) {
    return scanDate(text, false);
}

int monthFromName(const String& name) {
    const String searched = name.lower();
    for (int month = 0; month < 12; ++month) {
        const String full = String(monthNames[month]).lower();
        if (searched == full || searched == full.Left(3)) return month + 1;
    }
    return 0;
}

} // namespace quor
