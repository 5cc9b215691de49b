#include "app/shell/setup_tab_pages.h"

#include <vector>

#include "setup/displaytypes/display_type_info.h"
#include "setup/panels/setup_panel.h"

namespace {

template <class Panel>
SetupPanel* makePanel(wxWindow* parent) {
    return new Panel(parent);
}

} // namespace

std::span<const SetupTabPage> setupTabPages() {
    using Type [[maybe_unused]] = const DisplayTypeInfo&;
    static const std::vector<SetupTabPage> pages = {
        // Its name

        // Lights

        // Speed and laps

        // The screen

        // Inputs, outputs and power

        // Firmware and models
    };
    return pages;
}
