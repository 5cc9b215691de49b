#pragma once

#include <vector>

#include "framework/base/string.h"
#include "setup/sensors/sensor_value_names.h"

class SetupItem;

/// How the LED at an end of a range gets its threshold. A band is the part of the range that belongs to one
/// LED.
enum class LEDRangeMode : uint8_t {
    Inclusive,
    Exclusive,
    Inset,    ///< the LED's threshold is one band inside the range
    HalfInset ///< the LED's threshold is half a band inside the range
};

/// The range of values over which a condition spreads its LEDs, which are switched on one after the other.
struct LEDRange {
    double from = 0;
    double to = 0;
    LEDRangeMode fromMode = LEDRangeMode::Inset;
    LEDRangeMode toMode = LEDRangeMode::Inclusive;

    /// A value at which one more LED is switched on.
    struct Threshold {
        double value;
        Comparator reached; ///< true while the LED is on
        Comparator notReached;

        bool operator==(const Threshold&) const = default;
    };

    static LEDRange of(const SetupItem& condition);
    std::vector<Threshold> thresholds(size_t ledCount) const;
    /// Returns the format of rules that a display has to support for this range.
    uint8_t formatVersion() const;
};

/// Returns a line such as "S1: v >= 7000" for each LED of a condition that interpolates.
quor::String breakpointsText(SetupItem& condition);
