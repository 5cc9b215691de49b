#pragma once

#include <vector>

#include "framework/base/string.h"
#include "setup/sensors/sensor_value_names.h"

class SetupItem;

/// What an end of a range means for the LED at that end. A band is the range's share of one LED.
enum class LEDRangeMode : uint8_t {
    Inclusive,
    Exclusive,
    Inset,    ///< its threshold lies one band inside
    HalfInset ///< half a band
};

/// The values over which a condition spreads its LEDs, which come on one after the other.
struct LEDRange {
    double from = 0;
    double to = 0;
    LEDRangeMode fromMode = LEDRangeMode::Inset;
    LEDRangeMode toMode = LEDRangeMode::Inclusive;

    /// Where one more LED comes on.
    struct Threshold {
        double value;
        Comparator reached;    ///< how a value compares to it when the LED is on
        Comparator notReached; ///< the opposite

        bool operator==(const Threshold&) const = default;
    };

    static LEDRange of(const SetupItem& condition);
    std::vector<Threshold> thresholds(size_t ledCount) const;
    /// The format of rules that a display must know for it.
    uint8_t formatVersion() const;
};

/// A line such as "S1: v >= 7000" for each LED of a condition that interpolates; else "No breakpoints".
quor::String breakpointsText(SetupItem& condition);
