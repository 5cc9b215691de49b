#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/base/translate.h"

/// A button of a display.
struct DisplayButton {
    uint16_t id = 0; ///< the number that the display reports for it
    std::string name;
    std::string output_name; ///< the channel that is on while the button is pressed; may equal `name`
};

/// An output that switches a load to ground.
struct LowSideDriver {
    struct Mode {
        quor::TranslatedText name;
        int value;
    };

    uint16_t id = 0; ///< counted from 0
    std::string name;
    uint16_t gaugeType = 0;   ///< the type of the gauge that stores its settings
    std::vector<Mode> modes;  ///< the modes that the user can choose from; may be empty
    std::optional<int> group; ///< all outputs of a group share the settings of its first one
};

/// The buttons of a type of display.
std::vector<DisplayButton> buttonsOf(uint16_t displayType);
std::vector<LowSideDriver> lowSideDriversOf(uint16_t displayType);
