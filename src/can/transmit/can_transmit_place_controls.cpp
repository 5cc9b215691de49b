/*
 * Lets the user edit the width, start bit and byte order of a signal in a dialog. The controls
 * take their values from the signal once, when they are made, and `place` returns what they hold
 * without writing to the signal.
 */
#include "can/transmit/can_transmit_place_controls.h"

#include "can/transmit/can_transmit_signal_properties.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/layout/sizer_chain.h"

CanTransmitPlaceControls::CanTransmitPlaceControls(wxWindow* dialog, const CanTransmitSignal& signal)
    : width(new qwx::SpinBox(dialog, 1, CanTransmitSignal::mostBits, signal.bitLength())),
      startBit(new qwx::SpinBox(dialog, 0, signal.lastPosition(), signal.startBit())),
      byteOrder(new qwx::DataBoundComboBox<quor::CanEndian>(dialog)) {
    byteOrder->appendItems(canTransmitByteOrderChoices().choices);
    byteOrder->selectValue(signal.byteOrder());
}

void CanTransmitPlaceControls::addTo(qwx::SizerChain& table) const {
    addLabelledControl(table, "width", width);
    addLabelledControl(table, "startBit", startBit);
    addLabelledControl(table, "byteOrder", byteOrder);
}

CanTransmitPlace CanTransmitPlaceControls::place() const {
    // Without a selected byte order, the result is little endian.
    return {int(width->value()), int(startBit->value()),
            byteOrder->value().value_or(quor::CanEndian::Little)};
}

void CanTransmitPlaceControls::commit() const {
    width->commitText();
    startBit->commitText();
}

void addLabelledControl(qwx::SizerChain& table, const std::string& key, wxWindow* control) {
    wxWindow* const dialog = control->GetParent();
    // The help key joins the dialog's window name and the control's key, so renaming the dialog
    // changes which record is looked up.
    quor::HelpIdData record = quor::helpId(quor::String(dialog->GetName()).toUtf8() + "/" + key);
    table.add(new qwx::Label(dialog, record.title), 0, wxALIGN_CENTRE_VERTICAL).add(control, 0, wxEXPAND);
    record.title.clear(); // a text box would show it as its content
    quor::AssignHelpId(record, control);
}
