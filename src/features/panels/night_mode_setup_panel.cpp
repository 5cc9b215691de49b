#include "features/panels/night_mode_setup_panel.h"

#include "setup/pickers/channel_picker.h"

NightModeSetupPanel::NightModeSetupPanel(wxWindow* parent)
    : BrightnessChannelPanel(parent, "NightModeSetupPanel", "channelNightMode",
                             "Change night mode control setup") {
    auto page = qwx::SizerChain::vertical();
    page.add(controls.divider("box"), 0, wxEXPAND).add(controls.label("labelInfo"), 0, wxEXPAND);
    controls.setContent(page.add(input, 0, wxEXPAND));
}
