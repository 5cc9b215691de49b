#include "features/panels/brightness_channel_panel.h"

#include "features/panels/event_manager_item.h"
#include "framework/base/translate.h"
#include "setup/pickers/channel_picker.h"

namespace {

constexpr auto brightnessInput = EventManagerItem::Input::Brightness;

} // namespace

BrightnessChannelPanel::BrightnessChannelPanel(wxWindow* parent, std::string helpGroup, const char* pickerKey,
                                               const char* stepName)
    : DeviceSetupPanel(parent, std::move(helpGroup)), input(createPicker(pickerKey)) {
    input->channelChanged.connect(this, [this, stepName] {
        write(quor::translate(stepName), [this](Setup& setup) {
            const EventManagerItem manager(setup);
            manager.setInput(brightnessInput, chosenItem(*input, manager.input(brightnessInput)));
        });
    });
}

void BrightnessChannelPanel::showValues(Setup& setup) {
    input->setChannelItem(EventManagerItem(setup).input(brightnessInput));
}
