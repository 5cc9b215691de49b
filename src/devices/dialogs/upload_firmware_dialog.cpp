#include "devices/dialogs/upload_firmware_dialog.h"

#include "devices/device_list_ui.h"
#include "devices/firmware_file.h"
#include "devices/tasks/driver_controller.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/models/settings_properties.h"
#include "framework/models/text_history.h"
#include "framework/services/files.h"
#include "framework/services/scratch_file.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"

using Display::FirmwareType;
using quor::String;
using quor::translate;

static constexpr AbortQuestion abortFirmwareQuestion = [] {
    AbortQuestion question = abortUploadQuestion;
    question.note =
        "The upload will be terminated. The display may not work until firmware is sent to it again.";
    return question;
}();

UploadFirmwareDialog::UploadFirmwareDialog(wxWindow* parent, Display::DriverController& controller,
                                           FirmwareType type)
    : DeviceTaskDialog(
          parent, controller,
          {.title = type == FirmwareType::ModelProcessor ? "Upload JWX Model Firmware" : "Upload Firmware",
           .name = "",
           .geometryKey = "UploadFirmwareDialog/geometry",
           .actionIcon = "firmware-upload",
           .headingKey = nullptr,
           .actionKey = "UploadFirmware/upload",
           .cancelKey = "UploadFirmware/cancel",
           .closeOkKey = "UploadFirmware/closeOk",
           .closeErrorKey = "UploadFirmware/closeError",
           .abortQuestion = abortFirmwareQuestion}),
      picker(quor::withHelpId("UploadFirmware/filenamePicker", new qwx::FileBrowseEdit(optionsPage))),
      type(type),
      fileOptions{new qwx::LabelDivider(optionsPage, translate("Upload Options")),
                  quor::withHelpId("UploadFirmware/filenameLabel", new qwx::Label(optionsPage)), picker} {
    setUpPicker();
    layOut(fileOptions);
}

UploadFirmwareDialog::~UploadFirmwareDialog() {
    if (isErasing) return;
    const String path = packaged ? usersPath : picker->path();
    quor::appSettings().setValue(settingKey("filename"), path);
    quor::SettingsPropertyAccess history(settingKey("history"), quor::appSettings());
    if (!path.empty()) quor::addHistoryEntry(history, path);
}

String UploadFirmwareDialog::settingKey(const char* name) const {
    return String(type == FirmwareType::ModelProcessor ? "UploadModelFirmwareOptions/"
                                                       : "UploadFirmwareOptions/") +
           String(name);
}

void UploadFirmwareDialog::setUpPicker() {
    const String path = quor::appSettings().getValue(settingKey("filename"), String()).toString();
    const String folder = quor::parentPath(path);
    picker->options = {.message = translate("Select Firmware Binary"),
                       .directory = quor::isDirectory(folder) ? folder : Display::firmwareFolder(),
                       .defaultExtension = "*.bin",
                       .wildcard = translate("Firmware Files (*.bin)|*.bin|All Files (*.*)|*"),
                       .style = wxFD_OPEN | wxFD_FILE_MUST_EXIST};
    picker->setPath(path);
    quor::SettingsPropertyAccess history(settingKey("history"), quor::appSettings());
    if (!path.empty() && quor::readStringList(history).empty()) quor::addHistoryEntry(history, path);
    picker->setHistoryKey(settingKey("history"));
}

void UploadFirmwareDialog::enterEraseMode() {
    if (isRunning()) throw quor::Exception(translate("A firmware operation is already in progress."));
    if (packaged)
        throw quor::Exception(
            translate("Model firmware erasure requires a separate dialog without packaged firmware."));
    if (type != FirmwareType::ModelProcessor)
        throw quor::Exception(translate("Model firmware erasure requires model processor firmware type."));
    isErasing = true;
    for (wxWindow* const option : fileOptions) option->Hide();
    SetTitle(translate("Erase Independent Model Firmware"));
    actionButton->SetLabel(translate("Erase"));
    actionButton->UnsetToolTip();
    actionButton->setIcon(FindThemedPng("delete"));
    description.abortQuestion = {
        "Abort Erasure?",
        "Model firmware erasure is currently in progress.\r\nClosing this window will abort it.",
        "Abort erasure", "The erasure will be terminated."};
    optionsPage->Layout();
    Layout();
}

void UploadFirmwareDialog::setPackagedFirmware(std::string_view bytes) {
    if (isRunning()) throw quor::Exception(translate("A firmware upload is already in progress."));
    if (isErasing) throw quor::Exception(translate("Model firmware erasure does not use a firmware file."));
    auto file = std::make_unique<quor::ScratchFile>("model-firmware");
    quor::writeFileBytes(file->path, bytes);
    if (!packaged) usersPath = picker->path();
    packaged = std::move(file);
    // Otherwise, Enter would add the temporary file to the picker's history.
    picker->setHistoryKey({});
    picker->setPath(packaged->path);
}

bool UploadFirmwareDialog::accepts(const Display::DriverFactory& device) const {
    return device.driverInfo().acceptsFirmwareType(type);
}

std::shared_ptr<Display::Task> UploadFirmwareDialog::createTask(Display::DriverController& controller) {
    if (isErasing) {
        // The task is made before the question, as the selected display may change while the user answers.
        const std::shared_ptr<Display::Task> erasure = controller.eraseModelFirmware();
        const int answer =
            AppMessageBox(translate("Erase independent model firmware on the selected display?\r\n"
                                    "Embedded model firmware, setup and IPC signals are unchanged."),
                          wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, this);
        return answer == wxID_YES ? erasure : nullptr;
    }
    const String path = picker->path();
    if (quor::isRegularFile(path)) {
        const std::shared_ptr<Display::Task> upload = controller.uploadFirmware(path, type);
        return confirmFile(path, controller.selectedDriver()->driverInfo()) ? upload : nullptr;
    }
    showErrorMessageBox(
        translate(path.empty() ? "No firmware file selected" : "Selected firmware file does not exist"),
        this);
    return nullptr;
}

/// Returns true if the file is named like firmware of the display's model, or if the user confirms it.
bool UploadFirmwareDialog::confirmFile(const String& path, const Display::DriverInfo& model) {
    if (type != FirmwareType::Display) return true;
    const String name = quor::fileName(path);
    const Display::DriverInfo* const named = Display::findDriverInfoByFirmware(name.toUtf8());
    if (named && named->sharesFirmwareWith(model)) return true;
    const String question = translate(
                                "By its name, \"%0\" isn't firmware for the %1. The display may not start "
                                "again with it.\n\nUpload it all the same?")
                                .arg(name)
                                .arg(String(model.name));
    return AppMessageBox(question, wxYES_NO | wxNO_DEFAULT | wxICON_WARNING, this) == wxID_YES;
}
