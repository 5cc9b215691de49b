/*
 * Installs a model package into a setup, either fresh or as a reload of the model that is there.
 * Both ways end in `Installation::run`, which parses and checks everything it can before it opens
 * one undo step. In the step it writes the signals, then the firmware item, then the connection,
 * and sets the protection last. Failures that show up only while writing go through `require`,
 * which leaves the step. The protection latch isn't part of the setup's items, so a command of its
 * own puts it into the undo history.
 */
#include "sim/packages/model_installer.h"

#include "framework/models/command.h"
#include "framework/models/undo_handler.h"
#include "setup/model/can_port_items.h"
#include "setup/model/installed_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "sim/packages/model_changes.h"
#include "sim/packages/model_rx_importer.h"

using quor::RCPtr;
using quor::String;

namespace JwModelPackageLocal {
namespace {

/// Makes undo restore `Setup::isProtectionLatched`, too. By itself, undo restores only the setup's items.
class ReleaseProtectionCommand final : public quor::Command {
  public:
    // The command holds the setup weakly. It doesn't keep the setup alive, and does nothing when
    // the setup is gone.
    explicit ReleaseProtectionCommand(Setup& setup) : target(setup.weak_from_this()) {}

    void redo() override {
        if (const auto setup = target.lock()) setup->releaseProtection();
    }
    void undo() override {
        if (const auto setup = target.lock()) setup->latchProtection();
    }
    String getName() const override { return quor::translate("Change JWX Model protection"); }

  private:
    const std::weak_ptr<Setup> target;
};

struct Installation {
    const Package& package;
    Setup& setup;
    FirmwareStorage storage;
    bool isProtected;
    bool releasesLatch;

    bool run(quor::parsers::Reporter& reporter) const {
        return runValidationStep(reporter, package.sourceFile, [this](Diagnostics& diagnostics) {
            checkEditableModelSetup(setup, diagnostics);
            checkContents(diagnostics);
            // A file with problems is missing from these lists, but the others are still compared
            // with the setup below. So one attempt reports as much as possible.
            const Databases receive = parseDbcList(package.receive, diagnostics);
            const Databases transmit = parseDbcList(package.transmit, diagnostics);
            if (!canChangeModel(&setup)) return;
            // This is `require` and not `check`, because the frame checks and `writeConnection`
            // make sense only with an intact port.
            diagnostics.require(
                hasModelPort(setup),
                "JWX Model communication port %0 has no source equipment or connection in this setup. Open "
                "or create a compatible JW6 setup, then import the model again.",
                modelCanPort);
            checkFramesAgainstSetup(setup, receive, transmit, diagnostics);
            // This is the last exit before the setup is changed. Problems from the package, the
            // DBC files and the setup have been collected up to here.
            diagnostics.stopIfReported();

            runAsStep(setup, quor::translate("Install JWX Model"), [&] {
                writeSignals(receive, transmit, diagnostics);
                writeFirmwareItem(diagnostics);
                writeConnection();
                // The protection comes after all writing, so that it also marks the items that the
                // installation has just created, and the model's item, which `writeFirmwareItem`
                // has cleared.
                applyProtection(setup, isProtected);
                // This happens inside the step, so that one undo brings back both the old items
                // and the latch.
                if (releasesLatch && setup.isProtectionLatched()) releaseLatch();
            });
        });
    }

    void checkContents(Diagnostics& diagnostics) const {
        diagnostics.check(
            !package.name.empty(),
            "The JWX Model has no name. Ask the model supplier to include a model name in the package.");
        diagnostics.check(!package.epk.empty(),
                          "JWX Model '%0' has no firmware identity (EPK). Ask the model supplier to include "
                          "the identity of its firmware build.",
                          package.name);
        diagnostics.check(!package.firmware.empty(),
                          "JWX Model '%0' contains no firmware bytes. Ask the model supplier for a complete "
                          "package with a firmware binary.",
                          package.name);
    }

    void writeSignals(const Databases& receive, const Databases& transmit, Diagnostics& diagnostics) const {
        // Messages that have no frame in the new package go first, and also those whose name a
        // receive signal needs for its channel. Otherwise the import below would find these names
        // in use.
        removeModelMessages(setup, receive, transmit);
        // The marks of the earlier model come off before its signals are replaced. `run` sets the
        // requested state at its end.
        if (isCanPortProtected(setup, modelCanPort)) applyProtection(setup, false);
        diagnostics.require(
            ModelRxImporter(setup, receive).run(),
            "A receive signal of JWX Model '%0' has the name of an existing channel. Rename that channel, or "
            "ask the model supplier to rename the signal. The installation will be rolled back.",
            package.name);
        // This must follow the import, because a sent signal can take its values from a channel
        // that the import has just created.
        writeTransmitMessages(setup, transmit, diagnostics);
    }

    void writeFirmwareItem(Diagnostics& diagnostics) const {
        // The folder is read before `clear` empties the model's item, and is written back
        // afterwards. It belongs to the user's setup and not to the package.
        const String projectFolder = getModelProjectFolder(setup);
        const RCPtr<SetupItem> model = setup.getInfoItem()->firstItem(TID_FIRMWARE);
        diagnostics.require(
            clearEmbeddedFirmware(*model),
            "The setup could not clear the existing embedded firmware for JWX Model '%0'. The installation "
            "will be rolled back. Reopen an editable copy of the setup and try again.",
            model->getString(VID_NAME));
        model->clear();
        if (!projectFolder.empty()) model->setString(VID_PROJECT_FOLDER, projectFolder);
        // From now on the model's item holds the folder, so the copy on the info item must not
        // stay beside it.
        setup.getInfoItem()->deleteValue(VID_PROJECT_FOLDER);
        model->setString(VID_NAME, package.name);
        model->setString(VID_EPK, package.epk);
        if (!package.sourceFile.empty()) model->setString(VID_FILE_NAME, package.sourceFile);
        // The setup cuts long texts, and a cut path might name another file.
        if (model->getString(VID_FILE_NAME) != package.sourceFile) model->deleteValue(VID_FILE_NAME);
        // Nothing has to be deleted if the package has no hash, because `clear` has already
        // removed the former one.
        if (package.ipcHash) model->setString(VID_IPC_HASH, *package.ipcHash);
        // With independent storage the left side is true, so `insertData` isn't called and the
        // item stays without firmware data.
        diagnostics.require(
            storage == FirmwareStorage::Independent || model->insertData(package.firmware),
            "The setup could not allocate storage for %0 firmware bytes for JWX Model '%1'. The installation "
            "has been cancelled. Try importing with external firmware storage instead.",
            package.firmware.size(), package.name);
    }

    void writeConnection() const {
        const RCPtr<SetupItem> connection = getConnectionItem(setup, modelCanPort);
        connection->setString(VID_EPK, package.epk);
        if (package.ipcHash)
            connection->setString(VID_IPC_HASH, *package.ipcHash);
        else
            connection->deleteValue(VID_IPC_HASH);
    }

    void releaseLatch() const {
        // The command is only recorded here, for undo and redo. The release itself is the next
        // line.
        setup.getUndoHistory()->addCommand(std::make_unique<ReleaseProtectionCommand>(setup));
        setup.releaseProtection();
    }
};

} // namespace

bool installPackage(const Package& package, Setup& setup, FirmwareStorage storage, bool isProtected,
                    quor::parsers::Reporter& reporter) {
    // A fresh import lifts the latch, so `isProtected` alone decides whether the signals are
    // hidden afterwards.
    return Installation{package, setup, storage, isProtected, true}.run(reporter);
}

bool reloadModel(Setup& setup, quor::parsers::Reporter& reporter) {
    const String path = modelPackagePath(setup);
    const bool canReload = runValidationStep(reporter, path, [&](Diagnostics& diagnostics) {
        diagnostics.require(canChangeModel(&setup),
                            "Reloading a JWX Model requires an editable JW6 setup. Open an editable copy of "
                            "the setup and try again.");
        diagnostics.require(!path.empty(),
                            "The installed JWX Model has no source filename. Use 'Load JWX Model...' to "
                            "select its .jwxmodel file before reloading.");
    });
    // The package is loaded only if the setup can take it and a path is known.
    const std::optional<Package> package = canReload ? loadPackage(path, reporter) : std::nullopt;
    if (!package) return false;
    // This has to be read before the installation, which clears the embedded data.
    const FirmwareStorage storage =
        hasEmbeddedModelFirmware(setup) ? FirmwareStorage::Embedded : FirmwareStorage::Independent;
    const bool wasProtected = isCanPortProtected(setup, modelCanPort);
    // A reload can add protection but not remove it. If the port was protected and the package
    // isn't, the result is protected and the latch stays. If only the package is protected, the
    // result is protected and a latch would be released.
    const bool isProtected = wasProtected || package->isProtected;
    return Installation{*package, setup, storage, isProtected, !wasProtected}.run(reporter);
}

} // namespace JwModelPackageLocal
