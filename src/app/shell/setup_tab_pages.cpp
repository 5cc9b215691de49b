/*
 * Holds the table of settings pages, each with a key, a title, an icon, a function that builds its
 * panel and a test of the display type. SetupTab refers to pages by their position here, so the
 * order of the entries is the order in its list. Nothing is built when the table is made: a panel
 * comes into being only when its function is called with a parent window.
 */
#include "app/shell/setup_tab_pages.h"

#include <vector>

#include "features/leds/led_setup_panel.h"
#include "features/leds/shift_light_setup_panel.h"
#include "features/panels/brightness_input_setup_panel.h"
#include "features/panels/brightness_setup_panel.h"
#include "features/panels/general_setup_panel.h"
#include "features/panels/lap_timing_setup_panel.h"
#include "features/panels/low_side_driver_setup_panel.h"
#include "features/panels/monitor_setup_panel.h"
#include "features/panels/night_mode_setup_panel.h"
#include "features/panels/odometer_setup_panel.h"
#include "features/panels/page_select_setup_panel.h"
#include "features/panels/power_setup_panel.h"
#include "features/panels/setup_name_setup_panel.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/panels/setup_panel.h"
#include "sim/packages/jwx_model_setup_panel.h"

namespace {

// Gives each panel class a plain function with the same signature, since a constructor's address
// can't be stored in the table. The parent window owns the new panel, as usual in wxWidgets.
template <class Panel>
SetupPanel* makePanel(wxWindow* parent) {
    return new Panel(parent);
}

} // namespace

std::span<const SetupTabPage> setupTabPages() {
    using Type = const DisplayTypeInfo&;
    // The table is static because the returned span only points into it, and tabs keep that span.
    // The tests capture nothing, so they convert to plain function pointers. Those for lights
    // check that `leds` is set before they read it, and exclude each other: a type with monochrome
    // lights gets "shift_lights", one with other lights gets "leds", and one without lights gets
    // neither. The two brightness pages share a title, so only their keys tell them apart.
    static const std::vector<SetupTabPage> pages = {
        // Name
        {"setup_name", "Setup Name", "label", makePanel<SetupNameSetupPanel>,
         [](Type type) { return type.setupNameLength > 0; }},

        // Lights
        {"leds", "LEDs", "shift-lights", makePanel<LEDSetupPanel>,
         [](Type type) { return type.leds && !type.leds->isMonochrome; }},
        {"shift_lights", "Shift Lights", "shift-lights", makePanel<ShiftLightSetupPanel>,
         [](Type type) { return type.leds && type.leds->isMonochrome; }},

        // Speed and laps
        {"odometer", "Speed / Odometer", "odometer", makePanel<OdometerSetupPanel>,
         [](Type type) { return type.hasOdometer; }},
        {"lap_timing", "Lap Timing / GPS", "lap-timing", makePanel<LapTimingSetupPanel>,
         [](Type type) { return type.hasLapTime; }},

        // The screen
        {"page_select", "Page Select", "page", makePanel<PageSelectSetupPanel>},
        {"brightness", "Brightness", "brightness", makePanel<BrightnessSetupPanel>,
         [](Type type) { return type.id == DISPLAY_KLX_JW7; }},
        {"brightness_input", "Brightness", "brightness", makePanel<BrightnessInputSetupPanel>,
         [](Type type) { return type.hasBrightnessInput; }},
        {"night_mode", "Night Mode", "night", makePanel<NightModeSetupPanel>,
         [](Type type) { return type.hasNightMode; }},

        // Inputs, outputs and power
        {"monitored_channels", "Monitored Channels", "channels", makePanel<MonitorSetupPanel>,
         [](Type type) { return type.hasNoCANScreen; }},
        {"low_side_drivers", "Low Side Drivers", "lowside-driver", makePanel<LowSideDriverSetupPanel>,
         [](Type type) { return !type.lowSideDrivers.empty(); }},
        {"power", "Power", "pdu", makePanel<PowerSetupPanel>,
         [](Type type) { return type.sensorSupplyControl.canBeAvailable(); }},

        // Firmware and models
        {"general", "General", "cogs", makePanel<GeneralSetupPanel>,
         [](Type type) { return type.hasGeneralSettings; }},
        {"jwx_model", "JWX Model", "firmware-upload", makePanel<JwxModelSetupPanel>,
         [](Type type) { return type.hasModelProcessor; }},
    };
    return pages;
}
