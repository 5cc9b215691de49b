#pragma once

#include "framework/base/colour.h"
#include "framework/base/string.h"

namespace quorcom {

class ICalibration;
class MetaObject;
namespace edx {
struct Pin;
}

/// How a calibration uses one pin of the ECU.
struct PinRouting {
    bool computed = false;
    bool shared = false;  ///< whether the pin has two or more users
    double pullValue = 0; ///< in ohms; negative for a pull-down
    quor::String pullText;
    quor::String routing; ///< the names of its users
    quor::String errors;  ///< the errors of its formulas, one per line
    /// Red if there are errors, orange or yellow for a shared pin, and otherwise transparent.
    quor::ColourRgba colour{0, 0, 0, 0};

    /// Sets all fields, unless they are already computed.
    void compute(const ICalibration* calibration, const edx::Pin& pin);
};

/// Returns the number of the pin that an option selects.
int selectedPinNumber(const MetaObject& option, const ICalibration* calibration);

} // namespace quorcom
