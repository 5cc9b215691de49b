/*
 * Changes the model that a setup already has: its protection, its removal, its embedded firmware
 * and its project folder. The functions with a reporter run in two stages: they first collect
 * problems in a `Diagnostics`, and `stopIfReported` then ends the work before `runAsStep` opens an
 * undo step. So a refused change touches no item. The helpers at the top make no undo step of
 * their own, because the installation calls some of them inside its own step.
 */
#include "sim/packages/model_changes.h"

#include "can/transmit/can_transmit_msg.h"
#include "framework/serial/parsers/reporter.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/can_port_items.h"
#include "setup/model/installed_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "sim/packages/model_signals.h"

using quor::RCPtr;
using quor::translate;

namespace JwModelPackageLocal {

void checkEditableModelSetup(const Setup& setup, Diagnostics& diagnostics) {
    diagnostics.check(setup.getDisplayType().hasModelProcessor,
                      "Selected display '%0' does not support JWX Model packages. Open or create an editable "
                      "JW6 setup before performing this operation.",
                      setup.getDisplayType().name);
    diagnostics.check(setup.getSetupKind() != Setup::Kind::Locked,
                      "The selected setup is locked and its JWX Model cannot be changed. Open an editable "
                      "setup or obtain an unlocked copy from its supplier.");
}

// `removeJwxModel` and the installation dereference the connection without a test of their own.
// This check must pass before they do.
bool hasModelPort(const Setup& setup) {
    return getCanPortItem(setup, modelCanPort) && getConnectionItem(setup, modelCanPort);
}

void applyProtection(Setup& setup, bool isProtected) {
    const auto mark = [isProtected](const RCPtr<SetupItem>& item) {
        // Items may be null here, as a setup can lack a model or a connection. Such items are
        // skipped, so the function works on incomplete setups, too.
        if (item) item->changeValueT<bool>(VID_PROTECTED, isProtected);
    };
    mark(installedModelItem(setup));
    mark(getConnectionItem(setup, modelCanPort));
    std::ranges::for_each(modelSources(setup), mark);
    // The sent signals carry their own mark, apart from the message that holds them. A mark on the
    // message alone would leave them out.
    for (const CanTransmitMsg& message : CanTransmitMsg::listOnPort(setup, modelCanPort)) {
        mark(message.item());
        for (const CanTransmitSignal& signal : message.signals()) mark(signal.item());
    }
}

bool clearEmbeddedFirmware(SetupItem& model) {
    model.deleteValue(VID_DATA);
    model.deleteValue(VID_DATA_SIZE);
    // Success is judged by looking at the item again, and not by the result of the deletions. An
    // item that had no data in the first place counts as cleared, too.
    return !model.hasValue(VID_DATA);
}

bool setProtection(Setup& setup, bool isProtected, quor::parsers::Reporter& reporter) {
    return runValidationStep(reporter, {}, [&](Diagnostics& diagnostics) {
        checkEditableModelSetup(setup, diagnostics);
        diagnostics.check(bool(installedModelItem(setup)),
                          "This setup has no installed JWX Model firmware identity to protect. Import a JWX "
                          "Model before changing its signal protection.");
        diagnostics.check(hasModelPort(setup),
                          "JWX Model port %0 is missing its source equipment or connection. Open a "
                          "compatible JW6 setup and import the model again.",
                          modelCanPort);
        // The latch blocks only one direction. With `isProtected` true the check passes even on a
        // latched setup; with false it passes only if the setup isn't latched.
        diagnostics.check(
            isProtected || !setup.isProtectionLatched(),
            "Protection was latched when this protected setup was reopened. Import a replacement JWX Model "
            "to make its signals visible; this protection cannot be removed by toggling the setting.");
        // The checks above don't stop at the first problem, so the user sees all of them at once.
        // This line must stay in front of the step.
        diagnostics.stopIfReported();
        runAsStep(setup, translate("Change JWX Model protection"),
                  [&] { applyProtection(setup, isProtected); });
    });
}

bool removeJwxModel(Setup& setup, quor::parsers::Reporter& reporter) {
    return runValidationStep(reporter, {}, [&](Diagnostics& diagnostics) {
        checkEditableModelSetup(setup, diagnostics);
        diagnostics.check(hasModelPort(setup),
                          "JWX Model port %0 is missing its source equipment or connection, so its signals "
                          "cannot be removed safely. Open an intact JW6 setup or restore a backup.",
                          modelCanPort);
        diagnostics.stopIfReported();
        runAsStep(setup, translate("Remove JWX Model"), [&] {
            removeModelMessages(setup);
            removeModelSources(setup);
            setup.getInfoItem()->deleteItems(TID_FIRMWARE);
            setup.getInfoItem()->deleteValue(VID_PROJECT_FOLDER);
            // The connection item itself stays, as a later installation needs it. Only the values
            // that describe the removed model go. The pointer needs no test, because
            // `hasModelPort` has passed.
            for (const uint16_t vid : {VID_EPK, VID_IPC_HASH, VID_PROTECTED})
                getConnectionItem(setup, modelCanPort)->deleteValue(vid);
        });
    });
}

bool eraseEmbeddedModelFirmware(Setup& setup, quor::parsers::Reporter& reporter) {
    return runValidationStep(reporter, {}, [&](Diagnostics& diagnostics) {
        checkEditableModelSetup(setup, diagnostics);
        diagnostics.stopIfReported();
        // Without embedded data there is nothing to erase, and this return avoids an empty undo
        // step.
        if (!hasEmbeddedModelFirmware(setup)) return;
        runAsStep(setup, translate("Erase embedded JWX Model firmware"), [&] {
            const RCPtr<SetupItem> model = installedModelItem(setup);
            // Clearing can fail only after the step has begun, so this check has to be inside it.
            // `require` leaves the step at once.
            diagnostics.require(clearEmbeddedFirmware(*model),
                                "Cannot clear the embedded firmware data for JWX Model '%0'. No changes have "
                                "been kept. Reopen an editable copy of the setup and try again.",
                                model->getString(VID_NAME));
        });
    });
}

void changeProjectLocation(Setup& setup, const quor::String& folder) {
    // This function has no reporter from its caller. It collects the problems in its own one and
    // turns them into an exception.
    quor::parsers::ListReporter reporter;
    const auto check = [&](Diagnostics& diagnostics) { checkEditableModelSetup(setup, diagnostics); };
    if (!runValidationStep(reporter, {}, check)) reporter.throwCollected();
    // An unchanged folder makes no undo step.
    if (folder == getModelProjectFolder(setup)) return;
    runAsStep(setup, translate("Change JWX project location"), [&] {
        const RCPtr<SetupItem> model = installedModelItem(setup);
        // Without a model, the setup's info item holds the folder. `writeFirmwareItem` moves it to
        // the model's item when a model is installed.
        SetupItem& holder = model ? *model : *setup.getInfoItem();
        if (folder.empty())
            holder.deleteValue(VID_PROJECT_FOLDER);
        else
            holder.setString(VID_PROJECT_FOLDER, folder);
    });
}

} // namespace JwModelPackageLocal
