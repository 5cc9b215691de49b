#pragma once

#include <string>

#include "can/transmit/can_transmit_crc_config.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/spin_box.h"

namespace qwx {
class SizerChain;
}

/// The controls of a dialog in which the user sets the place of a counter or a CRC.
class CanTransmitPlaceControls {
  public:
    CanTransmitPlaceControls(wxWindow* dialog, const CanTransmitSignal& signal);
    CanTransmitPlaceControls(const CanTransmitPlaceControls&) = delete;

    /// Adds the controls and their labels to a table.
    void addTo(qwx::SizerChain& table) const;
    CanTransmitPlace place() const;
    /// Takes over a number that the user is still typing.
    void commit() const;

    qwx::SpinBox* const width;
    qwx::SpinBox* const startBit;
    qwx::DataBoundComboBox<quor::CanEndian>* const byteOrder;
};

/// Adds a labelled control to a table of two columns. Its texts are in the help record "dialog name/key".
void addLabelledControl(qwx::SizerChain& table, const std::string& key, wxWindow* control);
