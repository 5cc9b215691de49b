/*
 * Carries out the commands of a menu that imports, replaces and exports the CAN signals of a port.
 * Each command asks for the editable port anew, and does nothing to the setup if there is none.
 * Files are chosen and read while other events can run, so the import code checks afterwards that
 * the menu still exists and that the port is the same. DBC imports meet in openDbc and OBD-II
 * imports in importObdii, and both remember their dialogs so that closeDialogs can cancel them.
 */
#include "can/pages/can_database_menu.h"

#include "can/database/can_database_file.h"
#include "can/database/export_can_dialog.h"
#include "can/database/import_dbc.h"
#include "can/database/import_dbc_dialog.h"
#include "can/database/import_obdii_dialog.h"
#include "can/database/import_obdii_model.h"
#include "can/database/obdii_definitions.h"
#include "can/database/obdii_scan_log.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/known_folders.h"
#include "setup/model/setup.h"
#include "widgets/actions/action.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

constexpr long existingFileStyle = wxFD_OPEN | wxFD_FILE_MUST_EXIST;

// The port must not be empty, as its item is used without a test. The result shares ownership, so
// the setup lives on for as long as a caller keeps the pointer.
std::shared_ptr<Setup> setupOfPort(const CanPortSetup& port) {
    return port.item()->getSetup().shared_from_this();
}

} // namespace

CanDatabaseMenu::CanDatabaseMenu(wxWindow& page, std::function<CanPortSetup()> editablePort)
    : page(page),
      editablePort(std::move(editablePort)),
      importAction(
          createAction("menuImportDBC", "can-signal", [this] { onImportDbc(ImportDbcMode::Import); })),
      replaceAction(
          createAction("menuReplaceDBC", "can-signal", [this] { onImportDbc(ImportDbcMode::Replace); })),
      exportAction(createAction("menuExportDBC", "saveas", [this] { onExportDbc(); })),
      scanAction(createAction(
          "menuImportObdiiScan", "obdii-scan", [this] { onImportObdiiScan(); }, true)),
      obdiiAction(createAction("menuImportObdiiDB", "obdii-db", [this] { onImportObdiiDatabase(); }, true)) {}

CanDatabaseMenu::~CanDatabaseMenu() = default;

std::unique_ptr<qwx::Action> CanDatabaseMenu::createAction(const std::string& key, const char* icon,
                                                           Command command, bool isForObdii) {
    auto action = std::make_unique<qwx::Action>();
    action->configure(&page, {}, {}, FindThemedPng(icon));
    quor::AssignHelpId("CanReceiveTab/" + key, *action);
    action->triggered.connect(this, std::move(command));
    // The function may capture the bare pointer because the action itself owns the function. The
    // port is tested first, as setupOfPort needs one that isn't empty.
    action->refresh = [this, action = action.get(), isForObdii] {
        const CanPortSetup port = editablePort();
        action->setEnabled(port && (!isForObdii || setupOfPort(port)->getDisplayType().hasObdiiMode));
    };
    return action;
}

void CanDatabaseMenu::popUp(const wxWindow& button) {
    if (!editablePort()) return;
    qwx::MenuPopup menu;
    // The state is brought up to date just before the menu opens, since the port can have changed
    // in the meantime. Commands that aren't possible are left out, not greyed.
    for (const auto* action : {&importAction, &replaceAction, &exportAction, &scanAction, &obdiiAction}) {
        (*action)->refresh();
        if ((*action)->isEnabled()) menu.append(**action);
    }
    page.PopupMenu(&menu, page.ScreenToClient(button.GetScreenRect().GetBottomLeft()));
}

void CanDatabaseMenu::closeDbcDialogs() {
    // The member is emptied before the first dialog is cancelled, so whatever happens during the
    // cancelling can't change the list that this loop walks through. Pointers to dialogs that are
    // gone already are null.
    for (const auto& dialog : std::exchange(dbcDialogs, {}))
        if (dialog) dialog->cancel();
}

void CanDatabaseMenu::closeDialogs() {
    closeDbcDialogs();
    if (obdiiDialog) obdiiDialog->cancel();
}

// ---- DBC

void CanDatabaseMenu::onImportDbc(ImportDbcMode mode) {
    const quor::Guard self(this);
    const CanPortSetup port = editablePort();
    // The order matters: an empty port ends the command without a question, the question comes
    // only in OBD-II mode, and the guard is asked last because the menu may have gone while the
    // question was open.
    if (!port || (port.isObdiiMode() && !confirmRemoveObdiiChannels(&page)) || !self.isAlive()) return;
    closeDbcDialogs();
    runGuarded(&page, [&] {
        const auto path = chooseCanDatabaseFile(&page, translate("Import CAN"), existingFileStyle);
        if (path && self.isAlive()) openDbc(*path, mode);
    });
}

// Here the path is known already. Without an editable port this throws, so that the caller learns
// of it, whereas the menu command just returns.
void CanDatabaseMenu::importDbc(const String& path, ImportDbcMode mode) {
    const quor::Guard self(this);
    const CanPortSetup port = editablePort();
    if (!port)
        throw quor::Exception(
            translate("Protected model IPC signals can only be replaced by importing a JWX Model package."));
    const bool isWanted = !port.isObdiiMode() || confirmRemoveObdiiChannels(&page);
    if (isWanted && self.isAlive()) openDbc(path, mode);
}

/// Opens the dialog. The callers have asked already whether the OBD-II channels may be removed.
void CanDatabaseMenu::openDbc(const String& path, ImportDbcMode mode) {
    const quor::Guard self(this);
    const CanPortSetup port = editablePort();
    if (!port) return;
    // Stays empty if reading fails or is aborted, and then no dialog is made.
    std::optional<CanDatabaseFile> file;
    runGuarded(&page, [&] { file = readCanDatabaseFileWithProgress(&page, path); });
    // The guard is tested before editablePort, which is a member and can't be called once the menu
    // is gone. A different item means that the file was meant for another port.
    if (!file || !self.isAlive() || editablePort().item() != port.item()) return;
    const quor::GuardedPtr<ImportDbcDialog> dialog(
        new ImportDbcDialog(&page, uint32_t(port.port()), setupOfPort(port), mode));
    // Remembered before loading, so that closeDbcDialogs can reach the dialog from the start.
    dbcDialogs.emplace_back(dialog.get());
    if (!runGuarded(&page, [&] { dialog->load(*file); }))
        dialog->Show();
    else if (dialog)
        dialog->Destroy();
}

void CanDatabaseMenu::onExportDbc() {
    const CanPortSetup port = editablePort();
    if (!port) return;
    if (port.isObdiiMode()) {
        AppMessageBox(translate("Cannot export OBDII signals to DBC format."), wxOK, &page);
        return;
    }
    // The export starts out with the signals that this port receives.
    const ExportCANSelection selection{uint32_t(port.port()), ExportCANSelection::Direction::Receive};
    runGuarded(&page, [&] { exportCanSignalDatabase(&page, setupOfPort(port), selection); });
}

// ---- OBD-II

void CanDatabaseMenu::onImportObdiiScan() {
    const auto chooseFile = [this] {
        qwx::FileDialogOptions request{.message = translate("Import OBDII Scan"),
                                       .directory = quor::getDocumentsPath("OBDII"),
                                       .wildcard = translate("OBDII Log Files (*.obdiilog)|*.obdiilog"),
                                       .style = existingFileStyle};
        return request.show(&page) ? std::optional(request.path) : std::nullopt;
    };
    const auto load = [this](ImportObdiiModel& model, const String& path, uint32_t port) {
        const auto ports = runUnlessAborted(&page, translate("Import OBDII Scan"),
                                            [path] { return readObdiiScanLog(path); });
        // An aborted scan gives no ports; the false result then makes importObdii stop before it
        // creates a dialog.
        if (ports) model.showScan(*ports, loadBuiltInObdiiDefinitions(), port);
        return ports.has_value();
    };
    importObdii(chooseFile, load);
}

void CanDatabaseMenu::onImportObdiiDatabase() {
    const auto chooseFile = [this] {
        return chooseCanDatabaseFile(&page, translate("Import OBDII DB"), existingFileStyle,
                                     translate("ODBII Database Files (*.obdbc;*.klxobd)|*.obdbc;*.klxobd"));
    };
    const auto load = [this](ImportObdiiModel& model, const String& path, uint32_t) {
        try {
            const auto file = readCanDatabaseFileWithProgress(&page, path);
            if (file) model.loadDatabase(*file);
            return file.has_value();
        } catch (const quor::Exception&) {
            // Replaces the detailed error by one that names the file. It leaves through
            // importObdii, whose runGuarded surrounds the call.
            throw quor::Exception(translate("Failed to load %0").arg(path));
        }
    };
    importObdii(chooseFile, load);
}

void CanDatabaseMenu::importObdii(const std::function<std::optional<String>()>& chooseFile,
                                  const ObdiiLoader& load) {
    const CanPortSetup port = editablePort();
    const auto number = uint32_t(port.port());
    if (!port || refuseSecondObdiiPort(&page, *setupOfPort(port), number)) return;
    // There is at most one running OBD-II dialog. For the same port it comes to the front and no
    // file is asked for; for another port it is cancelled, even if the user then chooses no file.
    if (obdiiDialog && !obdiiDialog->hasEnded()) {
        if (obdiiDialog->port() == number) return obdiiDialog->Raise();
        obdiiDialog->cancel();
    }
    const quor::Guard self(this);
    runGuarded(&page, [&] {
        const std::optional<String> path = chooseFile();
        // Asked once after the file is chosen and again after it is loaded, as the menu or the
        // port can change during either.
        const auto isShown = [&] { return self.isAlive() && editablePort().item() == port.item(); };
        if (!path || !isShown()) return;
        // The model is filled before the dialog exists, so a failed or aborted load leaves no
        // dialog to clean up.
        auto model = std::make_unique<ImportObdiiModel>();
        if (!load(*model, *path, number) || !isShown()) return;
        auto* const dialog = new ImportObdiiDialog(&page, number, setupOfPort(port));
        // From here on closeDialogs can cancel the dialog, and the next import finds it.
        obdiiDialog = dialog;
        dialog->setModel(std::move(model));
        dialog->Show();
    });
}
