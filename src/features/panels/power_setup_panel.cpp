/*
 * Shows and edits two settings of the sensor supply item: a flag for the start and a reference to
 * a channel. Both widgets lead to the same apply(), which handles the two values in one named
 * step, and showValues() reads them back. The item may not exist yet, so reading copes with null
 * and writing asks ensureSensorSupplyItem() for it.
 */
#include "features/panels/power_setup_panel.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/inputs/check_box.h"

PowerSetupPanel::PowerSetupPanel(wxWindow* parent)
    : DeviceSetupPanel(parent, "PowerSetupPanel"),
      isOnAtStart(controls.make<qwx::CheckBox>("sensorSupplyOn")),
      input(createPicker("sensorSupplyInput", switchChannels)) {
    isOnAtStart->clicked.connect(this, [this] { apply(); });
    input->channelChanged.connect(this, [this] { apply(); });

    auto page = qwx::SizerChain::vertical();
    page.add(controls.divider("sensorSupplyDiv"), 0, wxEXPAND).add(isOnAtStart);
    page.add(controls.label("sensorSupplyInputLabel"), 0, wxEXPAND).add(input, 0, wxEXPAND);
    controls.setContent(page);
}

bool PowerSetupPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    // Null has to be ruled out first, as a missing item below gives null too and would compare
    // equal.
    if (!node || !getSetup()) return false;
    // A new setup has the page, but not the item yet.
    return node.get() == findSensorSupplyItem(*getSetup()).get() ||
           node.get() == getPageItem(*getSetup(), PAGE_ALL_SCREENS).get();
}

/// Returns the node of the whole setup, as the panel also shows a channel.
quor::RCPtr<SetupNode> PowerSetupPanel::findNode(Setup& setup) {
    return setup.getDisplayType().sensorSupplyControl.canBeAvailable() ? setup.getInfoItem() : nullptr;
}

void PowerSetupPanel::offer(const DisplayTypeInfo& display) {
    body()->GetSizer()->ShowItems(display.sensorSupplyControl.canBeAvailable());
}

void PowerSetupPanel::showValues(Setup& setup) {
    const quor::RCPtr<SetupItem> supply = findSensorSupplyItem(setup);
    // A setup without the item shows as off, the same as a stored 0.
    isOnAtStart->SetValue(supply && supply->getValueOr<uint8_t>(VID_JW6_SS1_ENABLE, 0) != 0);
    input->setReferenceOf(supply, RID_SENSOR_SUPPLY);
}

void PowerSetupPanel::apply() {
    write(quor::translate("Change sensor supply control setup"), [this](Setup& setup) {
        const quor::RCPtr<SetupItem> supply = followedItem() ? ensureSensorSupplyItem(setup) : nullptr;
        if (!supply) return;
        supply->changeValueT<uint8_t>(VID_JW6_SS1_ENABLE, isOnAtStart->GetValue());
        // While the picker shows a missing channel, the stored reference is left alone, so that a
        // click on the check box does not overwrite it.
        if (!input->showsMissingChannel())
            supply->setReference(RID_SENSOR_SUPPLY,
                                 chosenItem(*input, supply->getReference(RID_SENSOR_SUPPLY)));
    });
}
