/*
 * Runs the life cycle shared by the display's settings pages. `update` notices when another setup
 * is shown, lets the page release the old one, gives the pickers their channels, and then has the
 * page show its values. Changes go the other way through `write`, which reports failures and
 * updates the page.
 */
#include "features/panels/device_setup_panel.h"

#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/layout/scrolled_form.h"
#include "widgets/windows/run_guarded.h"

DeviceSetupPanel::DeviceSetupPanel(wxWindow* parent, std::string helpGroup)
    : SetupPanel(parent), scrolled(new qwx::ScrolledForm(this)), controls(scrolled, std::move(helpGroup)) {
    constexpr int scrollStep = 12;
    scrolled->SetScrollRate(scrollStep, scrollStep);
    scrolled->SetMinSize({1, 1});
    SetSizer(PageControls::paneOf(scrolled));
    // The page starts without a setup, and `update` doesn't call `enterSetup` while that stays so.
    // This keeps it disabled until then.
    Disable();
}

wxWindow* DeviceSetupPanel::body() const {
    return scrolled;
}

ChannelPicker* DeviceSetupPanel::createPicker(const char* key, ChannelFilterWord filter) {
    auto* const picker = controls.make<ChannelPicker>(key);
    offerChannels(picker, filter);
    return picker;
}

void DeviceSetupPanel::offerChannels(ChannelPicker* picker, ChannelFilterWord filter) {
    // Only remembered here. The picker gets its model in `enterSetup`, so it must be offered
    // before the first setup is shown.
    pickers.emplace_back(picker, filter);
}

quor::RCPtr<SetupItem> DeviceSetupPanel::chosenItem(const ChannelPicker& picker,
                                                    const quor::RCPtr<SetupItem>& present) {
    // Both sides are compared as unified channels, since the present item may be another member of
    // the same channel. Replacing it would change the setup without a new choice.
    if (picker.channel() == unifiedChannelOfItem(present)) return present;
    const SetupChannel* const member = picker.matchingMember();
    return member ? member->item() : picker.selectedChannelItem();
}

void DeviceSetupPanel::layOutAgain() {
    scrolled->FitInside();
    scrolled->Layout();
}

quor::RCPtr<SetupNode> DeviceSetupPanel::findNode(Setup& setup) {
    return setup.getInfoItem()->getGroup(TID_OUTPUT);
}

void DeviceSetupPanel::update() {
    Setup* const setup = getSetup().get();
    const bool isAnother = std::exchange(entered, setup) != setup;
    if (isAnother) enterSetup();
    if (setup) showValues(*setup);
    // Comes last, because `offer` and `showValues` may both show or hide controls.
    if (isAnother) layOutAgain();
}

void DeviceSetupPanel::enterSetup() {
    // Also runs when the setup is closed: the page then releases its items, the pickers lose their
    // models, and the page is disabled.
    leaveSetup();
    const Setup* const setup = getSetup().get();
    const auto channels = setup ? setup->findPart<UnifiedChannelModel>() : nullptr;
    for (const auto& [picker, filter] : pickers) {
        picker->clearChannel();
        picker->setModel(channels ? channels->getChannelFilterModel(filter) : nullptr);
    }
    Enable(setup && setup->getSetupKind() == Setup::Kind::Display);
    if (setup) offer(setup->getDisplayType());
}

void DeviceSetupPanel::write(const Change& change) {
    if (!mayWrite() || getSetup()->getSetupKind() != Setup::Kind::Display) return;
    // The change, or the message about its failure, may destroy the page, so it is updated only if
    // it still exists.
    const quor::Guard self(this);
    runGuarded(this, [&] { change(*getSetup()); });
    if (self.isAlive()) updateNow();
}

void DeviceSetupPanel::write(const quor::String& stepName, const Change& change) {
    // The undo step lies inside the guarded call. An exception thus passes `runAsStep` first,
    // which takes the change back, and is then shown to the user.
    write([&](Setup& setup) { runAsStep(setup, stepName, [&] { change(setup); }); });
}
