#pragma once

#include "widgets/frames/dialog.h"

class DeviceListUI;
namespace Display {
class DeviceModel;
}

/// Lets the user take the serial number of an attached display, instead of typing it.
class JwxDisplaySelectDialog final : public qwx::Dialog {
  public:
    JwxDisplaySelectDialog(wxWindow* parent, Display::DeviceModel& model);

    /// Empty without a display, and for one that hasn't told its own.
    quor::String selectedSerial() const;
    /// Only with a serial number.
    void accept() override;

    DeviceListUI* const devices;
    qwx::Button* const selectButton;
};
