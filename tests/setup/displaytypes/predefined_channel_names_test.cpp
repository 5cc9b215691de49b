/*
 * Checks which channel names a display type keeps for itself, by asking the set built for that
 * type about single names.
 */
#include "setup/displaytypes/predefined_channel_names.h"

#include <gtest/gtest.h>

#include "setup/store/ids.h"

TEST(PredefinedChannels, ReserveTheNamesOfTheDisplay) {
    // Names must match exactly: a different case or a missing leading zero makes a name free. The
    // same name can be reserved on several types, as the JW34 one is on HKVX1, yet free on JW35.
    const struct {
        const char* name;
        uint16_t type;
        bool isReserved;
    } cases[] = {
        {"CalibFactor", DISPLAY_JW24, true},
        {"calibfactor", DISPLAY_JW24, false},
        {"ON-BOARD TEMP", DISPLAY_JW24, true},
        {"auto_shift_light_flash", DISPLAY_JW24, true},
        {"Analogue 01", DISPLAY_JW24, true},
        {"Analogue 1", DISPLAY_JW24, false},
        {"Battery Volts (JW34)", DISPLAY_JW34, true},
        {"Battery Volts (JW34)", DISPLAY_HKVX1, true},
        {"Battery Volts (JW34)", DISPLAY_JW35, false},
        {"Alarm LED Left", DISPLAY_KLX_JW7, true},
        {"GPSi_Speed", DISPLAY_KLX_JW7, true},
        {"GPSi_Speed", DISPLAY_JW32, false},
        {"", DISPLAY_JW32, false},
    };
    for (const auto& [name, type, isReserved] : cases)
        EXPECT_EQ(PredefinedChannels(type).contains(name), isReserved) << name << " of " << type;
}
