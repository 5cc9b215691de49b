#pragma once

#include <cstdint>
#include <optional>

/// The range of values of a GPS input.
struct GpsInputRange {
    double low;
    double high;
};

/// Returns the range of an input, or nothing if the input can't be simulated. GPS sources store the input's
/// number in VID_IDNUM.
std::optional<GpsInputRange> gpsInputRange(uint16_t input);
