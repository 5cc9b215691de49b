/*
 * Arranges the inherited picker and units label in one row below a divider. The picker takes the
 * spare width, and reading and writing the input stay in the base class.
 */
#include "features/panels/brightness_input_setup_panel.h"

#include "setup/pickers/channel_picker.h"
#include "setup/pickers/kept_units_label.h"

BrightnessInputSetupPanel::BrightnessInputSetupPanel(wxWindow* parent)
    : BrightnessChannelPanel(parent, "BrightnessInputSetupPanel", "screenInput", "Change brightness setup") {
    auto form = qwx::SizerChain::horizontal();
    form.add(controls.label("labelScreenInput"), 0, wxALIGN_CENTRE_VERTICAL).add(input, 1);
    form.add(units, 0, wxALIGN_CENTRE_VERTICAL);
    auto page = qwx::SizerChain::vertical();
    controls.setContent(page.add(controls.divider("screenDivider"), 0, wxEXPAND).add(form, 0, wxEXPAND));
}
