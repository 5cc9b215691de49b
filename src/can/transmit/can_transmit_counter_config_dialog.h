#pragma once

#include "can/transmit/can_transmit_place_controls.h"
#include "widgets/frames/dialog.h"

/// Lets the user set the place of a counter, and the name by which several signals share one count. OK writes
/// one undo step.
class CanTransmitCounterConfigDialog final : public qwx::Dialog {
  public:
    CanTransmitCounterConfigDialog(wxWindow* parent, CanTransmitSignal counter);

    void accept() override;

    CanTransmitPlaceControls placeControls;
    qwx::ComboBox* const counterName;

  private:
    const CanTransmitSignal signal;
};
