#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/base/translate.h"

struct DisplayButton {
    uint16_t id = 0; ///< the number that the display reports for the button
    std::string name;
    std::string output_name; ///< the channel that is on while the button is pressed
};

/// An output that switches a load to ground.
struct LowSideDriver {
    struct Mode {
        quor::TranslatedText name;
        int value;
    };

    uint16_t id = 0; ///< counted from 0
    std::string name;
    uint16_t gaugeType = 0;   ///< the type of the gauge that stores the output's settings
    std::vector<Mode> modes;  ///< the modes that the user can choose from; may be empty
    std::optional<int> group; ///< the outputs of a group have the same frequency
};

std::vector<DisplayButton> buttonsOf(uint16_t displayType);
std::vector<LowSideDriver> lowSideDriversOf(uint16_t displayType);
