#pragma once

#include <array>
#include <cstdint>

namespace Display {

/// A time of a display's clock, without a time zone.
struct ClockRecord {
    uint8_t second = 0;
    uint8_t minute = 0;
    uint8_t hour = 0;
    uint8_t day = 1;
    uint8_t month = 1;
    uint16_t year = 2000;
};

/// The fields of a ClockRecord with two decimal digits in each byte, for the years from 2000 to 2099.
using ClockStamp = std::array<uint8_t, 6>;

ClockRecord currentLocalClock();
ClockStamp encodeClockBcd(const ClockRecord& time);

} // namespace Display
