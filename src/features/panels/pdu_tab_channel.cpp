/*
 * Builds one table row of widgets for a single output and carries values both ways between them
 * and a PduModel. A user's change is only announced: the signal of each input emits changed with
 * that widget as its argument, and apply() takes such a pointer and writes that one value.
 * update() goes the other way and refreshes the whole row.
 */
#include "features/panels/pdu_tab_channel.h"

#include "features/panels/pdu_model.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/drag_value_controller.h"
#include "widgets/inputs/spin_box.h"

using quor::translate;

PduTabChannel::PduTabChannel(wxWindow* parent, uint8_t output, qwx::SizerChain& table)
    : index(output),
      controls(parent, "PduTabChannel"),
      label(controls.make<qwx::Label>("label", translate("Channel %0").arg(output + 1))),
      state(controls.make<qwx::ComboBox>(
          "mode", translate("Disabled"),
          std::vector<quor::String>{translate("Disabled"), translate("Enabled")})),
      input(controls.make<ChannelPicker>("input")),
      limit(controls.make<qwx::SpinBoxDouble>("currentLimit", 0, PduOutput::highestCurrentLimit, 0, 0.1)),
      units(controls.label("currentUnits")),
      retry(controls.make<qwx::CheckBox>("retry")) {
    state->setSelection(0);
    qwx::DragValueController::create(units, limit);
    state->indexSignal.connect(this, [this] { changed.emit(state); });
    input->channelChanged.connect(this, [this] { changed.emit(input); });
    limit->valueChanged.connect(this, [this] { changed.emit(limit); });
    retry->clicked.connect(this, [this] { changed.emit(retry); });

    // Five cells are added, which has to match columnCount, as a sixth would shift the rows that
    // follow. The limit and its units share one cell through a sizer of their own.
    constexpr int centred = wxALIGN_CENTRE_VERTICAL;
    table.add(label, 0, centred).add(state, 0, centred).add(input, 0, centred | wxEXPAND);
    table.add(qwx::SizerChain::horizontal().add(limit, 0, centred).add(units, 0, centred), 0, centred);
    table.add(retry, 0, wxALIGN_CENTRE);
}

void PduTabChannel::update(const PduModel& pdu) {
    const PduOutput output = pdu.output(index);
    state->setSelection(output.isEnabled() ? 1 : 0);
    input->setChannel(output.controlInput(), output.lostControlInput());
    input->setExcludedChannel(output.ownChannel());
    limit->showValue(output.currentLimit());
    // Any count but 0 shows as ticked. A stored count of 5 stays 5 until the box itself is
    // clicked, as apply() then writes 3 or 0.
    retry->SetValue(output.retryCount() != 0);
}

void PduTabChannel::apply(const PduModel& pdu, const wxWindow* control) const {
    constexpr uint16_t usualRetries = 3;
    const PduOutput output = pdu.output(index);
    // Chooses by the widget's address, so a new input needs a branch here as well as a connection
    // in the constructor.
    if (control == state)
        output.setEnabled(state->GetSelection() != 0);
    else if (control == input)
        output.setControlInput(input->channel());
    else if (control == limit)
        output.setCurrentLimit(limit->value());
    else if (control == retry)
        output.setRetryCount(retry->GetValue() ? usualRetries : 0);
    else
        throw quor::Exception("PduTabChannel::apply unhandled item");
}

void PduTabChannel::commitText() {
    limit->commitText();
}

void PduTabChannel::setWidgetsEnabled(bool isOn) {
    for (wxWindow* const control : std::initializer_list<wxWindow*>{label, state, input, limit, units, retry})
        control->Enable(isOn);
}
