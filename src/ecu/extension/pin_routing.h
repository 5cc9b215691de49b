#pragma once

#include "framework/base/colour.h"
#include "framework/base/string.h"

namespace quorcom {

class ICalibration;
class MetaObject;
namespace edx {
struct Pin;
}

/// What a calibration does with one pin of the ECU.
struct PinRouting {
    bool computed = false;
    bool shared = false;  ///< whether two or more compete for it
    double pullValue = 0; ///< in ohms; negative for a pull-down
    quor::String pullText;
    quor::String routing; ///< its users
    quor::String errors;  ///< of its formulas, one a line
    /// Red for errors; where it is shared, orange for an output and yellow for others; else transparent.
    quor::ColourRgba colour{0, 0, 0, 0};

    /// Does nothing when it is computed, and without a calibration that has a definition and an extension.
    void compute(const ICalibration* calibration, const edx::Pin& pin);
};

/// The number of the pin that an option selects: its raw value in 32 bits.
int selectedPinNumber(const MetaObject& option, const ICalibration* calibration);

} // namespace quorcom
