#include "app/shell/setup_tab_pages.h"

#include <vector>

#include "features/leds/led_setup_panel.h"
#include "features/leds/shift_light_setup_panel.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/panels/setup_panel.h"

namespace {

template <class Panel>
SetupPanel* makePanel(wxWindow* parent) {
    return new Panel(parent);
}

} // namespace

std::span<const SetupTabPage> setupTabPages() {
    using Type = const DisplayTypeInfo&;
    static const std::vector<SetupTabPage> pages = {
        // Its name

        // Lights
        {"leds", "LEDs", "shift-lights", makePanel<LEDSetupPanel>,
         [](Type type) { return type.leds && !type.leds->isMonochrome; }},
        {"shift_lights", "Shift Lights", "shift-lights", makePanel<ShiftLightSetupPanel>,
         [](Type type) { return type.leds && type.leds->isMonochrome; }},

        // Speed and laps

        // The screen

        // Inputs, outputs and power

        // Firmware and models
    };
    return pages;
}
