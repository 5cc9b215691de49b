#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "framework/base/translate.h"

/// A button of a display.
struct DisplayButton {
    uint16_t id = 0; ///< under which the display reports it
    std::string name;
    std::string output_name; ///< of the channel that tells whether it is pressed; may be its name
};

/// An output that switches a load to ground.
struct LowSideDriver {
    struct Mode {
        quor::TranslatedText name;
        int value;
    };

    uint16_t id = 0; ///< from 0
    std::string name;
    uint16_t gaugeType = 0;   ///< of the gauge that keeps its settings
    std::vector<Mode> modes;  ///< what it can do, where it can do more than one thing
    std::optional<int> group; ///< outputs of one group share the settings of the first
};

/// The buttons of a type of display.
std::vector<DisplayButton> buttonsOf(uint16_t displayType);
std::vector<LowSideDriver> lowSideDriversOf(uint16_t displayType);
