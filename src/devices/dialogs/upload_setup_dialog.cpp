#include "devices/dialogs/upload_setup_dialog.h"

#include "checks/setup_check_status_panel.h"
#include "devices/device_list_ui.h"
#include "devices/tasks/driver_controller.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/inputs/check_box.h"

namespace {

constexpr const char* uploadOriginalKey = "UploadSetupOptions/upload_original_setup";

/// Makes a panel that shows how many errors the open setup has. It is hidden if there are none.
SetupCheckStatusPanel* createErrorCount(wxWindow* page) {
    auto* const count = new SetupCheckStatusPanel(page);
    count->SetMinSize({wxDefaultCoord, qwx::barHeight()});
    const auto show = [page, count] {
        if (count->Show(count->state() == SetupCheckSeverity::Error)) page->Layout();
    };
    count->updated.connect(count, show);
    show();
    return count;
}

} // namespace

UploadSetupDialog::UploadSetupDialog(wxWindow* parent, Display::DriverController& controller)
    : DeviceTaskDialog(parent, controller,
                       {.title = "Upload Setup",
                        .name = "UploadSetupDialog",
                        .geometryKey = "UploadSetupDialog/geometry",
                        .actionIcon = "upload-go",
                        .headingKey = nullptr,
                        .actionKey = "UploadSetup/upload",
                        .cancelKey = "UploadSetup/cancel",
                        .closeOkKey = "UploadSetup/closeOk",
                        .closeErrorKey = "UploadSetup/closeError",
                        .abortQuestion = abortUploadQuestion,
                        .isForSetup = true}),
      uploadOriginal(quor::withHelpId("UploadSetup/uploadOriginal", new qwx::CheckBox(optionsPage))) {
    uploadOriginal->clicked.connect(
        this, [](bool isChecked) { quor::appSettings().setValue(uploadOriginalKey, isChecked); });
    deviceList->selectionChanged.connect(this, &UploadSetupDialog::updateCheckBox);
    updateCheckBox();
    layOut({new qwx::LabelDivider(optionsPage, quor::translate("Upload Options")), uploadOriginal,
            createErrorCount(optionsPage)});
}

void UploadSetupDialog::updateCheckBox() {
    const Display::DriverFactoryPtr device = deviceList->selectedDevice();
    const bool isKept = device && device->driverInfo().keepsSourceSetup != Display::Support::No;
    uploadOriginal->Enable(isKept);
    uploadOriginal->SetValue(isKept && quor::appSettings().getValue(uploadOriginalKey, false).toBool());
}

std::shared_ptr<Display::Task> UploadSetupDialog::createTask(Display::DriverController& controller) {
    const Display::DriverFactoryPtr device = controller.selectedDriver();
    const auto upload = controller.uploadSetup({.enableSetupDownload = uploadOriginal->GetValue()});
    if (!upload) return nullptr;
    Display::DeviceModel& devices = controller.deviceModel();
    // If the user aborts the upload, the former choice is restored: this display may have been a mistake.
    const quor::SignalConnection takingBack =
        upload->finished.connect(&devices, [&devices, former = devices.choice(), task = upload.get()] {
            if (task->state() == Display::Task::State::Aborted) devices.selectDevice(former);
        });
    devices.wantedChanged.connect(upload.get(), [takingBack] { takingBack.disconnect(); });
    devices.selectDevice(device);
    return upload;
}
