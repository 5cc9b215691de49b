/*
 * Connects the commands for a setup's model, and for the firmware of its processor, with the
 * shell. addModelPackages() makes one ModelCommands and one ModelFirmwareDialogs and hands them to
 * the actions, the file opener and the close check, which keep them alive together. ModelCommands
 * reaches the window through the functions of its Host, such as the one that leads back to the
 * firmware dialogs. The conditions at the top decide when a command is enabled.
 */
#include "app/shell/model_packages.h"

#include "app/shell/configure_tab.h"
#include "app/shell/shell.h"
#include "devices/dialogs/upload_firmware_dialog.h"
#include "devices/tasks/driver_controller.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/installed_model.h"
#include "setup/model/setup.h"
#include "setup/panels/app_panel.h"
#include "setup/panels/current_setup.h"
#include "sim/project/jwx_display_select_dialog.h"
#include "sim/project/model_commands.h"
#include "widgets/frames/frame.h"

using quor::String;

namespace {

bool runsModels() {
    // The display type is read through the setup's pointer, so an open setup has to be checked
    // first.
    return isSetupOpen() && CurrentSetup::instance().get()->getDisplayType().hasModelProcessor;
}

bool isModelEditable() {
    return canChangeModel(CurrentSetup::instance().get().get());
}

bool isModelReloadable() {
    return isModelEditable() && !modelPackagePath(*CurrentSetup::instance().get()).empty();
}

void showModelPage(Shell& shell) {
    // The second page lies within the first, so it is looked up only if "setup" could be selected.
    if (shell.pages.selectPageByName("setup")) shell.pages.currentPage()->selectPageByName("jwx_model");
}

std::optional<String> chooseDisplaySerial(Shell& shell, wxWindow* parent) {
    JwxDisplaySelectDialog dialog(parent, shell.devices.deviceModel());
    // Empty if the user cancels, which differs from an empty serial.
    return dialog.ShowModal() == wxID_OK ? std::optional(dialog.selectedSerial()) : std::nullopt;
}

/// The dialogs for the firmware of the model processor. A command makes its dialog, or raises the open one.
class ModelFirmwareDialogs {
  public:
    explicit ModelFirmwareDialogs(Shell& shell) : shell(shell) {}

    void showProgramming(std::string_view packaged) {
        // A finished dialog is closed first, so that the next line makes a new one instead of
        // raising the old report. A dialog whose task isn't finished is kept and raised.
        closeFinished(programming);
        if (!isOpen(programming)) programming = make();
        // With no bytes, the dialog keeps the firmware it has. Otherwise they replace it, also in
        // a dialog that was open already.
        if (!packaged.empty()) programming->setPackagedFirmware(packaged);
        programming->Show();
        programming->Raise();
    }

    void showErasing() {
        closeFinished(erasing);
        // Erase mode is entered once, when the dialog is made; an open dialog is raised in the
        // state it is in.
        if (!isOpen(erasing)) {
            erasing = make();
            erasing->enterEraseMode();
        }
        erasing->Show();
        erasing->Raise();
    }

  private:
    using Pointer = quor::GuardedPtr<UploadFirmwareDialog>;

    // Both tests are needed, as the pointer can still be set for a dialog that has ended but isn't
    // deleted yet.
    static bool isOpen(const Pointer& dialog) { return dialog && !dialog->hasEnded(); }
    /// Closes a dialog whose task has ended, since it still shows that task's report.
    static void closeFinished(const Pointer& dialog) {
        if (dialog && dialog->isFinished()) dialog->Close();
    }
    UploadFirmwareDialog* make() const {
        return new UploadFirmwareDialog(&shell.window, shell.devices, Display::FirmwareType::ModelProcessor);
    }

    Shell& shell;
    // One pointer for each purpose, so programming and erasing can have their dialogs open side by
    // side.
    Pointer programming, erasing;
};

} // namespace

void addModelPackages(Shell& shell) {
    // Shared, because the functions below outlive this call and hold the objects between them.
    // They refer to `shell` without owning it, so it must outlive them.
    const auto firmware = std::make_shared<ModelFirmwareDialogs>(shell);
    const auto models = std::make_shared<ModelCommands>(ModelCommands::Host{
        .window = &shell.window,
        .showModelPage = [&shell] { showModelPage(shell); },
        .showFirmwareDialog = [firmware](std::string_view bytes) { firmware->showProgramming(bytes); },
        .chooseSerial = [&shell](wxWindow* parent) { return chooseDisplaySerial(shell, parent); },
    });
    MainFrameActions& actions = shell.actions;
    actions.add("importModel", "folder-open", [models] { models->loadModelPackage(); }, isModelEditable);
    actions.add("reloadModel", "refresh", [models] { models->reloadModelPackage(); }, isModelReloadable);
    actions.add("removeModel", "delete", [models] { models->removeModelPackage(); }, isModelEditable);
    // Has no condition, unlike its neighbours: the project tools are offered without an open setup
    // too.
    actions.add("jwxProjectTools", "folder-open", [models] { models->showModelProject(); });
    actions.add(
        "programModelProcessor", "firmware-upload", [models] { models->programModelFirmware(); }, runsModels);
    actions.add("eraseModelProcessor", "delete", [firmware] { firmware->showErasing(); }, runsModels);
    // The package is installed into a setup, hence `needsSetup`.
    shell.openers.add({.opens = [](const String& path) { return quor::hasExtension(path, "jwxmodel"); },
                       .open = [models](const String& path) { models->installModelPackage(path); },
                       .needsSetup = true});
    // Gives the model commands a say before the window closes.
    shell.closeChecks.emplace_back([models] { return models->mayClose(); });
}
