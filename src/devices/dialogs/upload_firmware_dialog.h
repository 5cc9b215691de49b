#pragma once

#include <string_view>

#include "devices/dialogs/device_task_dialog.h"

namespace quor {
class ScratchFile;
}

namespace qwx {
class FileBrowseEdit;
}

/// Programs the firmware of a display or of its model processor, or erases the model processor's.
class UploadFirmwareDialog final : public DeviceTaskDialog {
  public:
    UploadFirmwareDialog(wxWindow* parent, Display::DriverController& controller, Display::FirmwareType type);
    /// Stores the path of the user's file in the settings.
    ~UploadFirmwareDialog() override;

    // Only one of these functions can be used, and only before the task has been started. Otherwise, they
    // throw a quor::Exception.

    /// Makes the dialog erase the firmware. Only possible for the model processor.
    void enterEraseMode();
    /// Offers the firmware of a model package instead of the user's file.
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
    quor::String usersPath; // the user's file, while there is packaged firmware
};
