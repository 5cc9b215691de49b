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
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "framework/models/last_folder.h"
#include "framework/services/files.h"
#include "platform/desktop.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_with_pauses.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/dialogs/write_file_with_progress.h"
#include "widgets/frames/frame.h"
#include "widgets/graphics/find_icon.h"

using quor::String;
using quor::translate;
using quor::logging::Level;

namespace {

/// Answers why that has failed; empty when it hasn't.
String writeTransferLog(wxWindow* window, const TransferLog& messages, const String& path) {
    std::string text;
    for (const auto& [level, message] : messages)
        text +=
            String(quor::logging::levelWord(level)).Upper().utf8_string() + ": " + message.toUtf8() + '\n';
    try {
        return writeFileWithProgress(window, path, text) ? String() : String(translate("Aborted"));
    } catch (const quor::Exception& error) {
        return error.message();
    }
}

/// A few, the worst first. The log has them all.
String mainReasons(TransferLog messages) {
    constexpr size_t mostShown = 5;
    std::ranges::stable_sort(messages, {}, &TransferMessage::level);
    quor::StringList lines;
    for (const auto& [level, text] : messages)
        if (lines.empty() || level <= Level::Warning) lines.push_back(text);
    if (const size_t count = lines.size(); count > mostShown) {
        lines.resize(mostShown);
        lines.push_back(translate("... and %0 more").arg(count - mostShown));
    }
    return quor::join(lines, "\n");
}

qwx::TaskDialogDescription transferOutcome(TransferDirection direction, bool hasFailed) {
    const bool isImport = direction == TransferDirection::Import;
    qwx::TaskDialogDescription outcome{.icon = FindThemedPng(hasFailed ? "error.48x48" : "tick.48x48"),
                                       .buttons = {{.id = wxID_CANCEL, .label = translate("Close")}}};
    if (hasFailed) {
        outcome.mainInstruction =
            isImport ? translate("Failed to import setup") : translate("Failed to export setup");
        outcome.content = isImport
                              ? translate("Some errors or incompatibilies were encountered during import.")
                              : translate("Some errors were encountered during export.");
    } else {
        outcome.mainInstruction =
            isImport ? translate("Setup imported successfully") : translate("Setup exported successfully");
        outcome.content = isImport ? translate("The setup was imported but there were errors or warnings.")
                                   : translate("The setup was exported but there were errors or warnings.");
    }
    outcome.title = outcome.mainInstruction;
    return outcome;
}

std::optional<String> askForXmlFile(wxWindow& window, const String& title, const String& name, long style) {
    qwx::FileDialogOptions file{.path = name,
                                .message = title,
                                .directory = quor::getLastFolder("xml", "Xml"),
                                .defaultExtension = "xml",
                                .wildcard = translate("XML Files (*.xml)|*.xml"),
                                .style = style};
    if (!file.show(&window)) return std::nullopt;
    quor::setLastFolder("xml", quor::parentPath(file.path));
    return file.path;
}

void exportXml(wxWindow& window) {
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    const String setupPath = proposedSetupPath(*setup);
    const String name = setupPath.empty() ? String() : quor::fileStem(setupPath) + ".xml";
    const auto path =
        askForXmlFile(window, translate("Export Setup to XML"), name, wxFD_SAVE | wxFD_OVERWRITE_PROMPT);
    if (!path) return;
    const wxWeakRef<wxWindow> stays(&window);
    TransferLog messages;
    const bool isDone = runWithPauses(&window, translate("Export Setup to XML"), [&](const WorkPause& pause) {
        const uint64_t state = setup->getChangeCount();
        messages = writeDisplaySetupXml(*setup, *path, [&](double fraction) {
            pause(fraction);
            if (setup->getChangeCount() != state)
                throw quor::Exception(translate("The setup has changed meanwhile."));
        });
    });
    if (isDone && stays) reportTransferResult(stays, messages, *path, TransferDirection::Export, false);
}

void importXml(Shell& shell) {
    if (!shell.setups.mayCloseSetup()) return;
    const auto path =
        askForXmlFile(shell.window, translate("Import Setup from XML"), {}, wxFD_OPEN | wxFD_FILE_MUST_EXIST);
    if (!path) return;
    const wxWeakRef<wxWindow> stays(&shell.window);
    ImportedSetup imported;
    const bool isDone =
        runWithPauses(&shell.window, translate("Import Setup from XML"),
                      [&](const WorkPause& pause) { imported = readDisplaySetupXml(*path, pause); });
    if (!isDone || !stays) return;
    if (imported.setup) {
        letGoLater(CurrentSetup::instance().get());
        CurrentSetup::instance().set(imported.setup);
    }
    reportTransferResult(&shell.window, imported.messages, *path, TransferDirection::Import, !imported.setup);
}

void transferComponents(wxWindow& window, TransferDirection direction) {
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    const ComponentTransfer done = direction == TransferDirection::Import
                                       ? importSetupComponents(&window, setup)
                                       : exportSetupComponents(&window, setup);
    if (!done.path.empty())
        return reportTransferResult(&window, done.messages, done.path, direction, done.hasFailed);
    for (const TransferMessage& message : done.messages)
        AppMessageBox(message.text, wxOK | wxICON_INFORMATION, &window);
}

void startSetupExport(Shell& shell, ExportSetupDialog::Kind kind) {
    if (shell.setups.hasChanges() && !shell.setups.askToSave(SetupCommands::Unsaved::Skip)) return;
    if (const std::shared_ptr<Setup> setup = CurrentSetup::instance().get())
        ExportSetupDialog::start(&shell.window, *setup, kind);
}

} // namespace

void addTransferCommands(Shell& shell) {
    using enum ExportSetupDialog::Kind;
    MainFrameActions& actions = shell.actions;
    // A locked setup has its image, but nothing to make another file of.
    actions.add("exportSetupBinary", nullptr, [&] { startSetupExport(shell, SetupBinary); }, isSetupOpen);
    actions.add("exportRawSetup", nullptr, [&] { startSetupExport(shell, RawSetup); }, isSetupOpen);
    actions.add("exportLockedSetup", nullptr, [&] { startSetupExport(shell, LockedSetup); }, isSetupEditable);
    actions.add(
        "exportLoggerSetup", nullptr, [&] { startSetupExport(shell, LoggerSetup); },
        [] { return isSetupEditable() && CurrentSetup::instance().get()->getDisplayType().hasLogging; });
    actions.add("exportXml", nullptr, [&] { exportXml(shell.window); }, isSetupEditable);
    actions.add("importXml", nullptr, [&] { importXml(shell); });
    if (wxGetEnv(L"QVN_EXPERIMENTAL", nullptr)) {
        actions.add(
            "exportComponents", nullptr, [&] { transferComponents(shell.window, TransferDirection::Export); },
            isSetupEditable);
        actions.add(
            "importComponents", nullptr, [&] { transferComponents(shell.window, TransferDirection::Import); },
            isSetupEditable);
    }

    SetupSaver::instance().saved.connect(&shell.setups, [](const Setup& setup) {
        if (setup.getSetupKind() == Setup::Kind::Display)
            AutoSaveLockedSetupService::instance().requestAutoSaveOnSave(setup.getFilePath());
    });
}

void reportTransferResult(wxWindow* parent, const TransferLog& messages, const String& path,
                          TransferDirection direction, bool hasFailed) {
    if (messages.empty() && !hasFailed) return;
    const String logPath = path + ".log";
    const String logFailure = writeTransferLog(parent, messages, logPath);
    if (!hasFailed &&
        std::ranges::none_of(messages, [](const auto& told) { return told.level <= Level::Warning; }))
        return;

    qwx::TaskDialogDescription outcome = transferOutcome(direction, hasFailed);
    if (const String reasons = mainReasons(messages); !reasons.empty()) outcome.content += "\n\n" + reasons;
    if (logFailure.empty())
        outcome.commandLinks = {{.id = wxID_OPEN,
                                 .label = translate("Open Log"),
                                 .icon = FindThemedPng("folder-open"),
                                 .note = translate("Open the log file in the default text editor.")}};
    else
        outcome.content += String("\n\n") + translate("The log could not be written: %0").arg(logFailure);
    if (qwx::TaskDialog(parent, outcome).ShowModal() == wxID_OPEN)
        platform::openOnDesktop(quor::toSystemPath(logPath));
}
