#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "setup/displaytypes/firmware_gate.h"

/// A value that the display measures or knows by itself. It needs no wiring: every setup has a channel for
/// it.
///
/// Its bit mask converts it where it has one, else its table where that isn't empty, else its scale.
struct ScaledAnalogue {
    struct Scale {
        double m = 1;
        double c = 0;
    };

    uint16_t analogue_channel = 0;     ///< under which the display reports it
    std::string name;                  ///< of its channel
    std::string units;                 ///< a quantity and its unit, such as "voltage:V"; may be empty
    Scale scale;                       ///< the value is m * raw + c
    std::vector<double> function_raws; ///< ascending
    std::vector<double> function_reals;
    uint32_t bitMask = 0;
    std::vector<std::string> formerNames; ///< of its channel in older setups
    FirmwareGate gate = true;
};

/// A logic channel that setups have from the start. It is true while its input isn't 0, at once and without
/// latching.
struct PredefinedLogic {
    std::string name;
    std::string input;
};

/// The numbers of a display's plain analogue inputs.
std::vector<uint16_t> analogueInputsOf(uint16_t displayType);
/// In the order in which channels are made for them, and in which users see them.
std::vector<ScaledAnalogue> scaledAnaloguesOf(uint16_t displayType);
std::vector<PredefinedLogic> predefinedLogicOf(uint16_t displayType);
