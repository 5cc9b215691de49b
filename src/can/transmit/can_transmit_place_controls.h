#pragma once

#include <string>

#include "can/transmit/can_transmit_crc_config.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/spin_box.h"

namespace qwx {
class SizerChain;
}

/// The controls of a dialog by which the user places a counter or a CRC.
class CanTransmitPlaceControls {
  public:
    CanTransmitPlaceControls(wxWindow* dialog, const CanTransmitSignal& signal);
    CanTransmitPlaceControls(const CanTransmitPlaceControls&) = delete;

    /// As `addLabelledControl` does.
    void addTo(qwx::SizerChain& table) const;
    CanTransmitPlace place() const;
    /// Takes what the user is still typing.
    void commit() const;

    qwx::SpinBox* const width;
    qwx::SpinBox* const startBit;
    qwx::DataBoundComboBox<quor::CanEndian>* const byteOrder;
};

/// Adds a row to a table of two columns: the title of the help record "name of the dialog/key", and the
/// control with its tip.
void addLabelledControl(qwx::SizerChain& table, const std::string& key, wxWindow* control);
