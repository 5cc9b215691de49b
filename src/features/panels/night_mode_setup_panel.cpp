/*
 * Lays out a divider, an info label and a row with the base class's channel input and units. The
 * input takes the spare width and the units keep their own.
 */
#include "features/panels/night_mode_setup_panel.h"

#include "setup/pickers/channel_picker.h"
#include "setup/pickers/kept_units_label.h"

NightModeSetupPanel::NightModeSetupPanel(wxWindow* parent)
    : BrightnessChannelPanel(parent, "NightModeSetupPanel", "channelNightMode",
                             "Change night mode control setup") {
    auto page = qwx::SizerChain::vertical();
    page.add(controls.divider("box"), 0, wxEXPAND).add(controls.label("labelInfo"), 0, wxEXPAND);
    auto row = qwx::SizerChain::horizontal();
    row.add(input, 1).add(units, 0, wxALIGN_CENTRE_VERTICAL);
    controls.setContent(page.add(row, 0, wxEXPAND));
}
