#include "features/panels/brightness_input_setup_panel.h"

#include "setup/pickers/channel_picker.h"

BrightnessInputSetupPanel::BrightnessInputSetupPanel(wxWindow* parent)
    : BrightnessChannelPanel(parent, "BrightnessInputSetupPanel", "screenInput", "Change brightness setup") {
    auto form = PageControls::form();
    controls.addRow(form, "labelScreenInput", input);
    auto page = qwx::SizerChain::vertical();
    controls.setContent(page.add(controls.divider("screenDivider"), 0, wxEXPAND).add(form, 0, wxEXPAND));
}
