#pragma once

#include "widgets/frames/dialog.h"

class DeviceListUI;
namespace Display {
class DeviceModel;
}

/// Lets the user choose an attached display in place of typing its serial number.
class JwxDisplaySelectDialog final : public qwx::Dialog {
  public:
    JwxDisplaySelectDialog(wxWindow* parent, Display::DeviceModel& model);

    /// Returns the serial number of the selected display; empty if there is none.
    quor::String selectedSerial() const;
    /// Accepts only a display with a serial number.
    void accept() override;

    DeviceListUI* const devices;
    qwx::Button* const selectButton;
};
