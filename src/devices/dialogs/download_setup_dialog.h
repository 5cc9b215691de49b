#pragma once

#include "devices/dialogs/device_task_dialog.h"

/// Downloads the original setup from a display, and then asks where to save it.
class DownloadSetupDialog final : public DeviceTaskDialog {
  public:
    DownloadSetupDialog(wxWindow* parent, Display::DriverController& controller);

  private:
    std::shared_ptr<Display::Task> createTask(Display::DriverController& controller) override;
    bool accepts(const Display::DriverFactory& device) const override;
    void taskSucceeded(Display::Task& task) override;

    Display::DriverFactoryPtr device; ///< from which the setup comes
};
