#pragma once

#include "devices/dialogs/device_task_dialog.h"

namespace qwx {
class CheckBox;
}

/// Sends the open setup to a display.
class UploadSetupDialog final : public DeviceTaskDialog {
  public:
    UploadSetupDialog(wxWindow* parent, Display::DriverController& controller);

    /// Cleared and disabled if the display can't store original setups. The user's setting is kept.
    qwx::CheckBox* const uploadOriginal;

  private:
    std::shared_ptr<Display::Task> createTask(Display::DriverController& controller) override;
    void updateCheckBox();
};
