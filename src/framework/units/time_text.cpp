/*
 * Writes seconds as times such as "1:32.5" and tells whether a typed text is one. The qualifier of
 * the unit decides between a time of day and a span.
 */
#include "framework/units/time_text.h"

#include <algorithm>
#include <cmath>

#include "framework/base/numbers.h"
#include "framework/base/shortest_text.h"

namespace quor::units {

UnitID secondsOfTime(bool isClock) {
    return {.unit = "s", .quantity = "time", .qualifier = isClock ? "clock" : "span"};
}

String timeText(double number, const UnitID& unit) {
    constexpr int exactDigits = 9, minute = 60, hour = 60 * minute;
    constexpr double mostHours = 1000;
    const bool isClock = unit == secondsOfTime(true);
    const double size = std::abs(number);
    if (!isClock && (unit != secondsOfTime(false) || size < minute)) return {};
    if (!(size < mostHours * hour)) return {};
    // Rounds before splitting, so that 119.99999999 becomes 120 and then "2:00", not "1:60".
    const std::string digits = formatDouble(size, 'g', exactDigits).toUtf8();
    // Without a point the whole text is the integer part, and the fraction is empty.
    const size_t point = std::min(digits.find('.'), digits.size());
    const auto whole = parseNumber<int>(digits.substr(0, point));
    if (!whole) return {}; // a tiny one, with an exponent
    const std::string fraction = digits.substr(point);
    const auto part = [](int value) { return ":" + formatInteger(value, 2, 10, '0'); };
    const int minutes = *whole / minute % 60, seconds = *whole % minute;
    String text = number < 0 ? "-" : "";
    // As a span, 92.5 gives "1:32.5"; on a clock, 52200 gives "14:30".
    if (isClock || *whole >= hour) {
        text += toString(*whole / hour) + part(minutes);
        // A clock drops zero seconds; a span keeps them, as "1:00:00" would otherwise read as
        // minutes.
        if (isClock && seconds == 0 && fraction.empty()) return text;
    } else {
        text += toString(minutes);
    }
    return text + part(seconds) + String(fraction);
}

String numberText(double number, const UnitID& unit) {
    const String time = timeText(number, unit);
    return time.empty() ? typedNumberText(number) : time;
}

bool isTimeText(const String& text, const UnitID& unit) {
    const bool isTime = unit == secondsOfTime(true) || unit == secondsOfTime(false);
    return isTime && text.Contains(L':') && TypedNumber::read(text, {.unit = unit});
}

} // namespace quor::units
