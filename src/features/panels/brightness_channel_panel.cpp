/*
 * Connects a channel picker to the brightness input of the event manager's item. A choice in the
 * picker is written as one undo step, and each update of the page shows the stored reference and
 * its units. Derived pages only place `input` and `units` in their layout.
 */
#include "features/panels/brightness_channel_panel.h"

#include "features/panels/event_manager_item.h"
#include "framework/base/translate.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/kept_units_label.h"

namespace {

constexpr auto brightnessInput = EventManagerItem::Input::Brightness;

} // namespace

BrightnessChannelPanel::BrightnessChannelPanel(wxWindow* parent, std::string helpGroup, const char* pickerKey,
                                               const char* stepName)
    : DeviceSetupPanel(parent, std::move(helpGroup)),
      input(createPicker(pickerKey)),
      units(new KeptUnitsLabel(body())) {
    input->channelChanged.connect(this, [this, stepName] {
        write(quor::translate(stepName), [this](Setup& setup) {
            const EventManagerItem manager(setup);
            // Passing the present input lets `chosenItem` keep it if the user picks the same
            // channel again.
            manager.setInput(brightnessInput, chosenItem(*input, manager.input(brightnessInput)));
        });
    });
}

bool BrightnessChannelPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    // Accepts only the node of the brightness reference, so nodes of other inputs of the same item
    // are refused.
    return getSetup() && EventManagerItem(*getSetup()).hasInputNode(node, uint16_t(brightnessInput));
}

void BrightnessChannelPanel::showValues(Setup& setup) {
    const quor::RCPtr<SetupItem> manager = EventManagerItem(setup).item();
    input->setReferenceOf(manager, uint16_t(brightnessInput));
    units->showInput(manager, uint16_t(brightnessInput));
}
