/*
 * Reads the PC's local time into a ClockRecord, and packs such a record into bytes in the order
 * second, minute, hour, day, month, year.
 */
#include "devices/device_clock.h"

#include "framework/base/date_time.h"

namespace Display {

ClockRecord currentLocalClock() {
    // Read only once, so that the date and the time can't come from different sides of midnight.
    const quor::DateTime now = quor::DateTime::localNow();
    const std::chrono::year_month_day date = quor::civilFromJulianDay(now.julianDay);
    const std::chrono::hh_mm_ss time{std::chrono::nanoseconds(now.timeOfDay)};
    return {.second = uint8_t(time.seconds().count()),
            .minute = uint8_t(time.minutes().count()),
            .hour = uint8_t(time.hours().count()),
            .day = uint8_t(unsigned(date.day())),
            .month = uint8_t(unsigned(date.month())),
            .year = uint16_t(int(date.year()))};
}

ClockStamp encodeClockBcd(const ClockRecord& time) {
    // Each digit takes four bits: 59 becomes 5 * 16 + 9 = 0x59. The year 2024 is first reduced to
    // 24 and becomes 0x24.
    const auto packed = [](uint8_t value) { return uint8_t(value / 10 * 16 + value % 10); };
    return {packed(time.second), packed(time.minute), packed(time.hour),
            packed(time.day),    packed(time.month),  packed(uint8_t(time.year - 2000))};
}

} // namespace Display
