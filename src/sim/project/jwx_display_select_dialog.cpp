/*
 * Shows the attached displays and returns the serial number of the chosen one. selectedSerial()
 * decides both whether the button is enabled and whether accept() closes the dialog, so the two
 * can't disagree.
 */
#include "sim/project/jwx_display_select_dialog.h"

#include "devices/device_list_ui.h"
#include "framework/base/translate.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/layout/sizer_chain.h"

using quor::withHelpId;

JwxDisplaySelectDialog::JwxDisplaySelectDialog(wxWindow* parent, Display::DeviceModel& model)
    : Dialog(parent, quor::translate("Select Attached Display"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "JwxDisplaySelectDialog"),
      devices(withHelpId("JwxDisplaySelectDialog/devices", new DeviceListUI(this, model))),
      selectButton(withHelpId("JwxDisplaySelectDialog/select", qwx::createOkButton(this))) {
    const auto updateButton = [this] { selectButton->Enable(!selectedSerial().empty()); };
    devices->SetMinSize({480, 240});
    devices->selectionChanged.connect(this, updateButton);
    devices->deviceActivated.connect(this, &JwxDisplaySelectDialog::accept);
    // No selection signal has come yet, so the button's first state is set by hand.
    updateButton();

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(selectButton);
    buttons.add(withHelpId("JwxDisplaySelectDialog/cancel", qwx::createCancelButton(this)));
    auto content = qwx::SizerChain::vertical();
    content.add(devices, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, wxDefaultSize);
}

quor::String JwxDisplaySelectDialog::selectedSerial() const {
    const Display::DriverFactoryPtr device = devices->selectedDevice();
    // The text is trimmed, so a serial number of blanks counts as none.
    return device ? quor::String::fromTrimmed(device->serialNumber()) : quor::String();
}

void JwxDisplaySelectDialog::accept() {
    // Activating an entry in the list calls this without the button, so the button's disabled
    // state isn't enough to keep out a display without a number.
    if (!selectedSerial().empty()) Dialog::accept();
}
