/*
 * Registers the commands that export and import setups and carries out the XML and component
 * transfers; the other exports are handed to ExportSetupDialog. The XML commands share one path:
 * ask for a file, work with pauses in which the window can react, then report the messages. As the
 * window or the setup may change in those pauses, the code checks both before it relies on them.
 * Saving a display's setup also requests the automatic export of a locked copy.
 */
#include "app/shell/transfer_commands.h"

#include <type_traits> // wx/weakref.h needs it

#include <wx/utils.h>
#include <wx/weakref.h>

#include "app/shell/setup_commands.h"
#include "app/shell/shell.h"
#include "app/shortcuts/main_frame_actions.h"
#include "exchange/components/component_transfer.h"
#include "exchange/export/auto_save_locked_setup.h"
#include "exchange/export/export_setup_dialog.h"
#include "exchange/open_setup.h"
#include "exchange/setup_saver.h"
#include "exchange/xml/display_setup_xml.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_with_pauses.h"
#include "widgets/dialogs/transfer_report.h"
#include "widgets/frames/frame.h"
#include "widgets/windows/typed_text.h"

using quor::String;
using quor::translate;

namespace {

std::optional<String> askForXmlFile(wxWindow& window, const String& title, const String& name, long style) {
    qwx::FileDialogOptions file{.path = name,
                                .message = title,
                                .directory = quor::getLastFolder("xml", "Xml"),
                                .defaultExtension = "xml",
                                .wildcard = translate("XML Files (*.xml)|*.xml"),
                                .style = style};
    if (!file.show(&window)) return std::nullopt;
    // The folder is remembered only after the user has confirmed a file, and the next XML export
    // or import starts there.
    quor::setLastFolder("xml", quor::parentPath(file.path));
    return file.path;
}

void exportXml(wxWindow& window) {
    // The shared pointer keeps this setup alive during the export, even if another one becomes
    // current meanwhile.
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    const String setupPath = proposedSetupPath(*setup);
    // A setup file "race.abc" proposes "race.xml". A setup without a path proposes no name.
    const String name = setupPath.empty() ? String() : quor::fileStem(setupPath) + ".xml";
    const auto path =
        askForXmlFile(window, translate("Export Setup to XML"), name, wxFD_SAVE | wxFD_OVERWRITE_PROMPT);
    if (!path) return;
    // The window can be destroyed during a pause. The weak reference then becomes null, and no
    // report is shown.
    const wxWeakRef<wxWindow> stays(&window);
    TransferLog messages;
    const bool isDone = runWithPauses(&window, translate("Export Setup to XML"), [&](const WorkPause& pause) {
        const uint64_t state = setup->getChangeCount();
        messages = writeDisplaySetupXml(*setup, *path, [&](double fraction) {
            pause(fraction);
            // An edit during a pause would leave a file with parts from before and after it. If
            // the count was 41 at the start and is 42 after a pause, the exception ends the
            // export.
            if (setup->getChangeCount() != state)
                throw quor::Exception(translate("The setup has changed during the export. Export it again."));
        });
    });
    if (isDone && stays) reportTransferResult(stays, messages, TransferKind::SetupExport, false, *path);
}

void importXml(Shell& shell) {
    // The user settles unsaved changes before choosing a file, because a successful import
    // replaces the current setup.
    if (!shell.setups.mayCloseSetup()) return;
    const auto path =
        askForXmlFile(shell.window, translate("Import Setup from XML"), {}, wxFD_OPEN | wxFD_FILE_MUST_EXIST);
    if (!path) return;
    const wxWeakRef<wxWindow> stays(&shell.window);
    // The file is read into a separate object, so the current setup stays in place if reading
    // fails or is cancelled.
    ImportedSetup imported;
    const bool isDone =
        runWithPauses(&shell.window, translate("Import Setup from XML"),
                      [&](const WorkPause& pause) { imported = readDisplaySetupXml(*path, pause); });
    if (!isDone || !stays) return;
    if (imported.setup) {
        // This must come before the new setup is set, since afterwards CurrentSetup would return
        // the new one.
        letGoLater(CurrentSetup::instance().get());
        CurrentSetup::instance().set(imported.setup);
    }
    // A missing setup is reported as a failure, together with the messages that explain it.
    reportTransferResult(&shell.window, imported.messages, TransferKind::SetupImport, !imported.setup, *path);
}

void transferComponents(wxWindow& window, TransferKind kind) {
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    const ComponentTransfer done = kind == TransferKind::SetupImport ? importSetupComponents(&window, setup)
                                                                     : exportSetupComponents(&window, setup);
    // A path means that a file was involved, and the full report is shown. Without one, each
    // message gets its own box, and with no messages nothing appears.
    if (!done.path.empty())
        return reportTransferResult(&window, done.messages, kind, done.hasFailed, done.path);
    for (const TransferMessage& message : done.messages)
        AppMessageBox(message.text, wxOK | wxICON_INFORMATION, &window);
}

void startSetupExport(Shell& shell, ExportSetupDialog::Kind kind) {
    // Text still being typed has to reach the setup first, or hasChanges would be asked too early
    // and the export would lack it.
    qwx::finishTyping();
    // A setup without changes is exported at once. Otherwise a false result of askToSave ends the
    // command before the dialog is made.
    if (shell.setups.hasChanges() && !shell.setups.askToSave(SetupCommands::Unsaved::Skip)) return;
    if (const std::shared_ptr<Setup> setup = CurrentSetup::instance().get())
        ExportSetupDialog::start(&shell.window, *setup, kind);
}

} // namespace

void addTransferCommands(Shell& shell) {
    using enum ExportSetupDialog::Kind;
    // The commands below keep a reference to the shell, so it must live as long as they can be
    // called.
    MainFrameActions& actions = shell.actions;
    // Binary and raw exports also work for locked setups.
    actions.add("exportSetupBinary", nullptr, [&] { startSetupExport(shell, SetupBinary); }, isSetupOpen);
    // isSetupOpen has to stand first in the condition: without a setup, get() returns null and
    // must not be followed.
    actions.add(
        "exportRawSetup", nullptr, [&] { startSetupExport(shell, RawSetup); },
        [] { return isSetupOpen() && CurrentSetup::instance().get()->getDisplayType().hasExportRawSetup; });
    actions.add("exportLockedSetup", nullptr, [&] { startSetupExport(shell, LockedSetup); }, isSetupEditable);
    actions.add(
        "exportLoggerSetup", nullptr, [&] { startSetupExport(shell, LoggerSetup); },
        [] { return isSetupEditable() && CurrentSetup::instance().get()->getDisplayType().hasLogging; });
    actions.add("exportXml", nullptr, [&] { exportXml(shell.window); }, isSetupEditable);
    // Import has no condition, so it also works while no setup is open.
    actions.add("importXml", nullptr, [&] { importXml(shell); });
    // Only the presence of the variable counts, so even the value "0" adds these commands. It is
    // read once, when the commands are added.
    if (wxGetEnv(L"QVN_EXPERIMENTAL", nullptr)) {
        actions.add(
            "exportComponents", nullptr, [&] { transferComponents(shell.window, TransferKind::SetupExport); },
            isSetupEditable);
        actions.add(
            "importComponents", nullptr, [&] { transferComponents(shell.window, TransferKind::SetupImport); },
            isSetupEditable);
    }

    // Setups of other kinds, such as screen packages, are saved without a request for a locked
    // copy.
    SetupSaver::instance().saved.connect(&shell.setups, [](const Setup& setup) {
        if (setup.getSetupKind() == Setup::Kind::Display)
            AutoSaveLockedSetupService::instance().requestAutoSaveOnSave(setup.getFilePath());
    });
}
