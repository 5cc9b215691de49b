#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "setup/displaytypes/firmware_gate.h"

/// A value that the display itself measures or knows. Every setup for the display has a channel for it.
///
/// The raw value is converted by the first of these that is set: the bit mask, the table of `function_raws`
/// and `function_reals`, or the scale.
struct ScaledAnalogue {
    struct Scale {
        double m = 1;
        double c = 0;
    };

    uint16_t analogue_channel = 0;     ///< the number that the display reports for it
    std::string name;                  ///< the name of its channel
    std::string units;                 ///< a quantity and its unit, such as "voltage:V"; may be empty
    Scale scale;                       ///< the value is m * raw + c
    std::vector<double> function_raws; ///< in ascending order
    std::vector<double> function_reals;
    uint32_t bitMask = 0;
    std::vector<std::string> formerNames; ///< the names of its channel in older setups
    FirmwareGate gate = true;
};

/// A logic channel that every setup for the display has. It is on while its input isn't 0.
struct PredefinedLogic {
    std::string name;
    std::string input;
};

/// Returns the numbers of a display's ordinary analogue inputs.
std::vector<uint16_t> analogueInputsOf(uint16_t displayType);
/// Returns a display's own values, in the order in which their channels are created and shown to users.
std::vector<ScaledAnalogue> scaledAnaloguesOf(uint16_t displayType);
std::vector<PredefinedLogic> predefinedLogicOf(uint16_t displayType);
