/*
 * Edits one counter signal through the shared place controls and a combo box with the counter
 * names of the setup. Nothing is written until `accept` hands the values to `configureCounter`,
 * which checks them and makes the change.
 */
#include "can/transmit/can_transmit_counter_config_dialog.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/layout/sizer_chain.h"

// The controls read `counter` before it is moved into `signal`. This relies on the header
// declaring `signal` after them, as members are initialised in the order of their declaration.
CanTransmitCounterConfigDialog::CanTransmitCounterConfigDialog(wxWindow* parent, CanTransmitSignal counter)
    : Dialog(parent, quor::translate("Configure CAN Counter"), wxDEFAULT_DIALOG_STYLE,
             "CanTransmitCounterConfigDialog"),
      placeControls(this, counter),
      counterName(
          new qwx::ComboBox(this, counter.counterName(), listCounterNames(counter.item()->getSetup()), 0)),
      signal(std::move(counter)) {
    auto table = qwx::SizerChain::flex(0, 2);
    placeControls.addTo(table);
    counterName->SetMinSize({200, -1});
    addLabelledControl(table, "counterName", counterName);

    qwx::Button* const ok = qwx::createOkButton(this);
    qwx::Button* const cancel = qwx::createCancelButton(this);
    quor::AssignHelpId("CanTransmitCounterConfigDialog/ok", ok);
    quor::AssignHelpId("CanTransmitCounterConfigDialog/cancel", cancel);
    auto content = qwx::SizerChain::vertical();
    content.add(table.growColumn(1), 1, wxEXPAND);
    content.add(qwx::SizerChain::horizontal().addSpacer(0, 1).add(ok).add(cancel), 0, wxEXPAND);
    setConfirmedByFields();
    setContent(content, wxDefaultSize);
}

void CanTransmitCounterConfigDialog::accept() {
    // Must come before `place()` is read below, so that the place includes what the fields still
    // hold.
    placeControls.commit();
    try {
        configureCounter(signal, placeControls.place(), counterName->GetValue());
    } catch (const quor::Exception& refusal) {
        // The dialog stays open with the user's input, so that the refused value can be corrected.
        showAppMessageBox(refusal.message(), wxOK, this);
        return;
    }
    endDialog(wxID_OK);
}
