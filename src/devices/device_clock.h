#pragma once

#include <array>
#include <cstdint>

namespace Display {

/// A time as a display's clock keeps it, without a zone.
struct ClockRecord {
    uint8_t second = 0;
    uint8_t minute = 0;
    uint8_t hour = 0;
    uint8_t day = 1;
    uint8_t month = 1;
    uint16_t year = 2000;
};

/// The same fields with two decimal digits in each byte. It holds the years from 2000 to 2099.
using ClockStamp = std::array<uint8_t, 6>;

ClockRecord currentLocalClock();
ClockStamp encodeClockBcd(const ClockRecord& time);

} // namespace Display
