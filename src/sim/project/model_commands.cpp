/*
 * Carries out the user's commands for the model of the open setup, from installing a package to
 * programming its firmware. Installing and removing hold on to the setup they began with, and stop
 * if another one has become current while a dialog was open. A package offered by the project
 * dialog arrives through a signal and takes the same way as one chosen from a file. The project
 * dialog is kept between calls, so that closing the program can ask whether it is busy.
 */
#include "sim/project/model_commands.h"

#include "framework/base/exception.h"
#include "setup/model/installed_model.h"
#include "setup/panels/current_setup.h"
#include "sim/packages/jwx_model_import_dialog.h"
#include "sim/packages/model_changes.h"
#include "sim/packages/run_reported.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

const std::shared_ptr<Setup>& setupOfCommands() {
    return CurrentSetup::instance().get();
}

} // namespace

// Reads the window through `this->host`, because the parameter of the same name has already been
// moved from. This relies on `host` being declared before `watcher`.
ModelCommands::ModelCommands(Host host) : host(std::move(host)), watcher(this->host.window) {}

// "No" is the default button, so pressing Enter without reading doesn't confirm.
bool ModelCommands::confirm(const String& question) const {
    return AppMessageBox(question, wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, host.window) == wxID_YES;
}

void ModelCommands::loadModelPackage() {
    // Spares the user a pointless file dialog. `install()` tests again, since the setup may change
    // meanwhile and the project dialog's packages don't pass through here.
    if (!canChangeModel(setupOfCommands().get())) return;
    qwx::FileDialogOptions file{.message = translate("Select JWX Model Package"),
                                .wildcard = translate("JWX Model Packages (*.jwxmodel)|*.jwxmodel"),
                                .style = wxFD_OPEN | wxFD_FILE_MUST_EXIST};
    if (file.show(host.window)) installModelPackage(file.path);
}

void ModelCommands::installModelPackage(const String& path) {
    runGuarded(host.window, [&] { install(path); });
}

void ModelCommands::install(const String& path) {
    using namespace JwModelPackageLocal;
    // A copy of the pointer, which keeps this setup alive while dialogs are open and allows the
    // comparison below.
    const std::shared_ptr<Setup> setup = setupOfCommands();
    if (!canChangeModel(setup.get()))
        throw quor::Exception(translate("JWX Model packages require an editable JW6 setup."));
    // Reads the file's state first, as a build may replace the file meanwhile.
    const auto loaded = JwxModelFileWatcher::readState(path);
    std::optional<Package> package;
    runReported(host.window, translate("JWX Model Package Errors"), [&](auto& reporter) {
        package = loadPackage(path, reporter);
        return package.has_value();
    });
    if (!package) return;

    // Proposes the storage that the setup already uses: independent if it has a model without
    // embedded firmware. A setup without a model starts with embedded.
    const bool wasIndependent = installedModelItem(*setup) && !hasEmbeddedModelFirmware(*setup);
    JwxModelImportDialog dialog(host.window, *package,
                                wasIndependent ? FirmwareStorage::Independent : FirmwareStorage::Embedded);
    // The modal dialog handles events, so another setup may have been opened by now. The package
    // was confirmed for the first one and must not go into its successor.
    if (dialog.ShowModal() != wxID_OK || setup != setupOfCommands()) return;
    const bool isInstalled =
        runReported(host.window, translate("JWX Model Installation Errors"), [&](auto& reporter) {
            return installPackage(*package, *setup, dialog.storage(), package->isProtected, reporter);
        });
    if (!isInstalled) return;
    // Reached only after a successful installation. The state is the one from before loading, so a
    // file that was replaced while the dialog was open still differs from it.
    watcher.restart(loaded);
    host.showModelPage();
    // The firmware is passed as a view, and its package is local to this function, so the receiver
    // can't rely on the bytes after this function returns.
    if (dialog.programAfterLoad()) host.showFirmwareDialog(package->firmware);
}

void ModelCommands::removeModelPackage() {
    const std::shared_ptr<Setup> setup = setupOfCommands();
    if (!canChangeModel(setup.get())) return;
    const bool isWanted =
        confirm(translate("Completely remove the JWX Model from this setup?\n\nThis removes its firmware, "
                          "identity, protection metadata and all Model IPC receive/transmit signals. "
                          "Channels using those signals may need to be reassigned. Independent firmware "
                          "already programmed on a display is not erased.\n\nThis change can be undone."));
    if (!isWanted || setup != setupOfCommands()) return;
    runReported(host.window, translate("JWX Model Removal Errors"),
                [&](auto& reporter) { return JwModelPackageLocal::removeJwxModel(*setup, reporter); });
}

void ModelCommands::showModelProject() {
    // Reuses the open dialog, with its output and any running command. One that has ended may
    // still await its destruction, so a non-null pointer isn't enough.
    if (!project || project->hasEnded()) {
        project = new JwxProjectDialog(host.window, setupOfCommands(), host.chooseSerial);
        project->setDestroyWhenEnded(true);
        project->loadModelRequested.connect(this, &ModelCommands::installModelPackage);
        // The dialog stays open while the user switches setups, and this keeps it on the current
        // one.
        CurrentSetup::instance().changed.connect(project.get(), &JwxProjectDialog::setSetup);
    }
    project->Show();
    project->Raise();
}

void ModelCommands::programModelFirmware() {
    if (confirm(translate("Program independent JWX Model firmware on a display?\n\nFirmware embedded in the "
                          "setup overrides independent model firmware. Independent programming is not "
                          "required when the setup contains embedded model firmware.")))
        host.showFirmwareDialog({});
}

bool ModelCommands::mayClose() {
    if (!project || !project->isBusy()) return true;
    // A busy dialog can't have been closed, so this brings the existing one to the front as the
    // parent of the message.
    showModelProject();
    AppMessageBox(translate("A JWX command is still running. Wait for it to finish before closing Varneth; "
                            "closing a deployment client would not establish whether programming stopped."),
                  wxOK | wxICON_WARNING, project.get());
    return false;
}
