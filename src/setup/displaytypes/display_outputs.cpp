/*
 * Looks up which buttons and which low-side outputs a display type has. Both functions switch on
 * the type and return a new list by value, so a caller may change its copy. A type that isn't
 * listed gets an empty list, separately for each function: DISPLAY_MVK4 has outputs but no buttons
 * here.
 */
#include "setup/displaytypes/display_outputs.h"

#include "setup/store/ids.h"

namespace {

const std::vector<DisplayButton> twoButtons = {{1000, "Reset Button", "Reset Button Status"},
                                               {1001, "Select Button", "Select Button Status"}};
const std::vector<DisplayButton> fourButtons = {{1000, "Reset Button", "Reset Button Status"},
                                                {1001, "Select Button", "Select Button Status"},
                                                {1002, "Up Button", "Up Button Status"},
                                                {1003, "Down Button", "Down Button Status"}};
// An id has a meaning only together with the display type: 1002 is "Page Up" here, but "Up Button"
// in fourButtons.
const std::vector<DisplayButton> klxButtons = {{1000, "Reset Button", "Reset Button Status"},
                                               {1001, "Night Mode Input", "Night Mode Input Status"},
                                               {1002, "Page Up", "Page Up Status"},
                                               {1003, "Spare 1", "Spare 1 Status"},
                                               {1004, "Spare 2", "Spare 2 Status"}};

// Numbers the buttons in the order of the names, so inserting or moving a name shifts the ids
// after it. The channel gets the same name as the button.
std::vector<DisplayButton> buttonsWithoutStatus(uint16_t firstId, std::initializer_list<const char*> names) {
    std::vector<DisplayButton> buttons;
    for (const char* const name : names) buttons.push_back({firstId++, name, name});
    return buttons;
}

} // namespace

std::vector<DisplayButton> buttonsOf(uint16_t displayType) {
    switch (displayType) {
        case DISPLAY_JW24:
            return twoButtons;
        case DISPLAY_JW25:
        case DISPLAY_JW34:
        case DISPLAY_JW35:
        case DISPLAY_JW32:
        case DISPLAY_FZ10:
        case DISPLAY_PELLOW_JW1:
        case DISPLAY_HKVX1:
            return fourButtons;
        case DISPLAY_KLX_JW7:
            return klxButtons;
        case DISPLAY_QHW_43:
        case DISPLAY_HFRW_43:
            return buttonsWithoutStatus(
                1000, {"Button L1", "Button L2", "Button L3", "Button L4", "Button R1", "Button R2",
                       "Button R3", "Button R4", "Paddle L", "Paddle R"});
        case DISPLAY_JW6:
            // Counts from 768 instead of 1000, so "Button 1" has the id 768 and "Button 2" has
            // 769.
            return buttonsWithoutStatus(768, {"Button 1", "Button 2"});
        case DISPLAY_OVX_L:
        case DISPLAY_OVX_P:
            return buttonsWithoutStatus(1000, {"Button SWT1", "Button SWT2"});
        default:
            return {};
    }
}

std::vector<LowSideDriver> lowSideDriversOf(uint16_t displayType) {
    switch (displayType) {
        case DISPLAY_MVK4:
        case DISPLAY_QHW_43:
        case DISPLAY_HFRW_43: {
            const std::vector<LowSideDriver::Mode> modes = {{"Enable", 8}};
            // The empty last field means that the output is in no group. This differs from group
            // 0, which is a real group.
            return {{0, "LSD 1", GAUGE_LOW_SIDE_DRIVER, modes, {}},
                    {1, "LSD 2", GAUGE_LOW_SIDE_DRIVER, modes, {}},
                    {2, "LSD 3", GAUGE_LOW_SIDE_DRIVER, modes, {}},
                    {3, "LSD 4", GAUGE_LOW_SIDE_DRIVER, modes, {}}};
        }
        case DISPLAY_JW6:
            // LSD 1 and 2 share one frequency as group 0, LSD 3 and 4 another as group 1. The user
            // has no modes to choose from.
            return {{0, "LSD 1", GAUGE_PWM_DRIVER, {}, 0},
                    {1, "LSD 2", GAUGE_PWM_DRIVER, {}, 0},
                    {2, "LSD 3", GAUGE_PWM_DRIVER, {}, 1},
                    {3, "LSD 4", GAUGE_PWM_DRIVER, {}, 1}};
        default:
            return {};
    }
}
