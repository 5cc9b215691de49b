#pragma once

#include <string_view>

#include "devices/dialogs/device_task_dialog.h"

namespace quor {
class ScratchFile;
}

namespace qwx {
class FileBrowseEdit;
}

/// Programs the firmware of a display or of its model processor, or erases the latter.
class UploadFirmwareDialog final : public DeviceTaskDialog {
  public:
    UploadFirmwareDialog(wxWindow* parent, Display::DriverController& controller, Display::FirmwareType type);
    /// Remembers the user's file.
    ~UploadFirmwareDialog() override;

    // These two exclude one another, and a running task: they throw a quor::Exception and change nothing
    // then.

    /// Only for the model processor.
    void enterEraseMode();
    /// Offers the firmware of a model package in place of the user's file.
    void setPackagedFirmware(std::string_view bytes);

    qwx::FileBrowseEdit* const picker;

  private:
    std::shared_ptr<Display::Task> createTask(Display::DriverController& controller) override;
    bool accepts(const Display::DriverFactory& device) const override;
    bool confirmFile(const quor::String& path, const Display::DriverInfo& model);
    quor::String settingKey(const char* name) const;
    void setUpPicker();

    const Display::FirmwareType type;
    std::vector<wxWindow*> fileOptions;
    bool isErasing = false;
    std::unique_ptr<quor::ScratchFile> packaged;
    quor::String usersPath; // while there is packaged firmware
};
