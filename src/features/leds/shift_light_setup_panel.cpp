/*
 * Arranges the controls that LEDTableControls has created, with the channel above the table and
 * the limits below it, and gives each window a help id. Whenever the page is updated, it passes
 * its setup to the table, and the model that results decides whether the page can be used.
 */
#include "features/leds/shift_light_setup_panel.h"

#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/layout/sizer_chain.h"

using quor::withHelpId;
using qwx::SizerChain;

// The table gets a callback rather than a value, so that it can ask again after the answer has
// changed.
ShiftLightSetupPanel::ShiftLightSetupPanel(wxWindow* parent)
    : SetupPanel(parent), table(this, [this] { return mayWrite(); }) {
    constexpr int centred = wxALIGN_CENTRE_VERTICAL;
    auto source = SizerChain::horizontal();
    source.add(withHelpId("ShiftLightSetupPanel/channelLabel", new qwx::Label(this)), 0, centred);
    source.add(withHelpId("ShiftLightSetupPanel/channel", table.channel), 1, centred);

    auto limits = SizerChain::horizontal();
    limits.add(withHelpId("ShiftLightSetupPanel/startLabel", new qwx::Label(this)), 0, centred);
    limits.add(withHelpId("ShiftLightSetupPanel/startValue", table.start), 0, centred);
    limits.add(withHelpId("ShiftLightSetupPanel/incrementLabel", new qwx::Label(this)), 0, centred);
    limits.add(withHelpId("ShiftLightSetupPanel/incrementValue", table.increment), 0, centred);
    limits.addSpacer(0, 1);
    limits.add(withHelpId("ShiftLightSetupPanel/populateButton", table.calculateButton), 0, centred);

    auto page = SizerChain::vertical();
    page.add(withHelpId("ShiftLightSetupPanel/box", new qwx::LabelDivider(this)), 0, wxEXPAND);
    page.add(source, 0, wxEXPAND).add(withHelpId("ShiftLightSetupPanel/valuesGrid", table.grid), 1, wxEXPAND);
    SetSizer(page.add(limits, 0, wxEXPAND).build());
    // Tab order otherwise follows the order in which the windows were created, not their places in
    // the sizers.
    table.grid->MoveAfterInTabOrder(table.channel);
}

quor::RCPtr<SetupNode> ShiftLightSetupPanel::findNode(Setup& setup) {
    return setup.getRoot();
}

void ShiftLightSetupPanel::update() {
    // A setup without an LEDSetup part counts as no setup: the table then has no model, and the
    // page is disabled.
    table.show(getSetup() && getSetup()->findPart<LEDSetup>() ? getSetup() : nullptr);
    Enable(table.model() != nullptr);
}
