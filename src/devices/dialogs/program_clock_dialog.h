/*
 * Declares the clock variant of the shared task dialog, which supplies only the choice of displays
 * and the task.
 */
#pragma once

#include "devices/dialogs/device_task_dialog.h"

/// Sets a display's clock.
class ProgramClockDialog final : public DeviceTaskDialog {
  public:
    ProgramClockDialog(wxWindow* parent, Display::DriverController& controller);

  private:
    std::shared_ptr<Display::Task> createTask(Display::DriverController& controller) override;
    bool accepts(const Display::DriverFactory& device) const override;
};
