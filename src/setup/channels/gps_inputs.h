#pragma once

#include <cstdint>
#include <optional>

/// What the values of a GPS input span.
struct GpsInputRange {
    double low;
    double high;
};

/// Nothing for an input that a simulated receiver doesn't report. GPS sources hold the number as VID_IDNUM.
std::optional<GpsInputRange> gpsInputRange(uint16_t input);
