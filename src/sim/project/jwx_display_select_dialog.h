#pragma once

#include "widgets/frames/dialog.h"

class DeviceListUI;
namespace Display {
class DeviceModel;
}

/// Lets the user choose an attached display, whose serial number doesn't have to be typed then.
class JwxDisplaySelectDialog final : public qwx::Dialog {
  public:
    JwxDisplaySelectDialog(wxWindow* parent, Display::DeviceModel& model);

    /// Returns the serial number of the selected display. Empty if none is selected, or if the display hasn't
    /// sent its number.
    quor::String selectedSerial() const;
    /// Does nothing if there is no serial number.
    void accept() override;

    DeviceListUI* const devices;
    qwx::Button* const selectButton;
};
