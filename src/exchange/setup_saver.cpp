#include "exchange/setup_saver.h"

#include <optional>
#include <stdexcept>
#include <type_traits> // wx/weakref.h needs it

#include <wx/weakref.h>

#include "exchange/browse_setup_dialog.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/models/last_folder.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/run_with_progress.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/run_guarded.h"

using quor::FileHandlingFlags;
using quor::String;
using quor::translate;

namespace {

bool isAllowed(FileHandlingFlags flag) {
    return has(quor::activeFileHandlingFlags(), flag);
}

UserTaskResult resultOf(bool hasFailed) {
    return hasFailed ? UserTaskResult::Cancel : UserTaskResult::Proceed;
}

/// The path with the ending of the setup's files. What needs a new name replaces no file.
String fittingPath(const Setup& setup) {
    const String path = withFileExtension(setup, setup.getFilePath());
    return setup.canSaveInPlace() || !quor::pathExists(path) ? path : quor::makeNumberedName(path);
}

/// Where a setup is saved that may not ask for a name.
String silentTarget(const Setup& setup) {
    if (!setup.getFilePath().empty()) return fittingPath(setup);
    const String folder = quor::getLastFolder("last_setup", "Setups");
    return quor::makeNumberedName(withFileExtension(setup, quor::appendPath(folder, "Untitled")));
}

/// A network folder or a card may take seconds, and who saves goes on typing.
void saveWhileUserWaits(const UserTask& task, const String& path) {
    const wxWeakRef<wxWindow> typedIn(task.parent ? wxGetTopLevelParent(task.parent) : nullptr);
    qwx::gtk::HeldKeys typed;
    const SetupDiskWork onWorker([&](const SetupDiskWork::Work& work) {
        const uint64_t state = task.setup->getChangeCount();
        constexpr std::chrono::milliseconds unnoticed(900);
        const bool isDone = runWithProgress(
            task.parent, translate("Saving"), [&](quor::WorkProgress& progress) { work(&progress); },
            unnoticed);
        if (!isDone) throw quor::OperationAbortedException();
        if (task.setup->getChangeCount() != state)
            throw quor::Exception(translate("The setup was changed while it was saved. Save it again."));
    });
    const auto passKeys = [&] {
        if (typedIn) typed.passTo(*typedIn);
    };
    try {
        task.setup->saveAs(path);
    } catch (...) {
        passKeys();
        throw;
    }
    passKeys();
}

int askToSave(const UserTask& task) {
    qwx::TaskDialogDescription description{
        .title = task.title,
        .icon = FindThemedPng("save.48x48"),
        .mainInstruction = translate("Save Setup?"),
        .content = translate("The setup must be saved before continuing."),
    };
    if (task.setup->canSaveInPlace()) {
        description.commandLinks.push_back({.id = wxID_SAVE,
                                            .label = translate("Save"),
                                            .icon = FindThemedPng("save"),
                                            .note = task.setup->getFileName()});
    }
    description.commandLinks.push_back({.id = wxID_SAVEAS,
                                        .label = translate("Save As"),
                                        .icon = FindThemedPng("saveas"),
                                        .note = translate("Save the setup with a new file name.")});
    description.commandLinks.push_back({.id = wxID_CANCEL,
                                        .label = translate("Cancel"),
                                        .icon = FindThemedPng("cross"),
                                        .note = translate("Do not continue.")});
    return qwx::TaskDialog(task.parent, description).ShowModal();
}

/// Somebody else has written the setup's file. `wxID_SAVE` replaces it all the same.
int askToReplace(const UserTask& task) {
    const qwx::TaskDialogDescription description{
        .title = task.title,
        .icon = FindThemedPng("save.48x48"),
        .mainInstruction = translate("Replace Changed File?"),
        .content = translate("\"%0\" has been changed by another program since it was opened.")
                       .arg(task.setup->getFileName()),
        .commandLinks = {{.id = wxID_SAVEAS,
                          .label = translate("Save As"),
                          .icon = FindThemedPng("saveas"),
                          .note = translate("Save the setup with a new file name.")},
                         {.id = wxID_SAVE,
                          .label = translate("Replace"),
                          .icon = FindThemedPng("save"),
                          .note = translate("The changes of the other program will be lost.")}},
        .buttons = {{.id = wxID_CANCEL, .label = translate("Cancel")}},
    };
    return qwx::TaskDialog(task.parent, description).ShowModal();
}

/// They belong to the file that is saved, and cost none of the steps that can be redone.
void changeNotes(Setup& setup, const String& notes) {
    const quor::CommandHistory* const history = setup.getUndoHistory();
    std::optional<NoUndoScope> isNoStep;
    if (history && history->canRedo()) isNoStep.emplace(setup);
    setNotes(setup, notes);
}

/// A script may ask for it while the user is asked about a step that is half done.
void requireWholeStep(const Setup& setup) {
    const quor::CommandHistory* const history = setup.getUndoHistory();
    if (history && history->isMacroOpen() && !qwx::openModalDialogs().empty())
        throw quor::Exception(translate("The setup is being changed. The open dialog must be closed first."));
}

/// Answers false for a failure, which the user has seen.
bool write(const UserTask& task, const String& path) {
    return !runGuarded(task.parent, [&] {
        requireWholeStep(*task.setup);
        saveWhileUserWaits(task, path);
    });
}

/// False when the user gives up. The dialog stays open until the setup is saved.
bool saveWith(BrowseSetupDialog& dialog, const UserTask& task) {
    const String notes = getNotes(*task.setup);
    dialog.setNotes(notes);
    UserTask inDialog = task;
    inDialog.parent = &dialog;
    dialog.setTrial([&](const String& path) { return write(inDialog, path); });
    if (dialog.ShowModal() != wxID_OK) return false;
    if (dialog.notes() == notes) return true;
    // The setup has them only when there is a file for them.
    changeNotes(*task.setup, dialog.notes());
    return write(task, dialog.selectedPath());
}

} // namespace

SetupSaver& SetupSaver::instance() {
    static SetupSaver saver;
    return saver;
}

UserTaskResult SetupSaver::promptSave(const UserTask& task) {
    if (!task.setup) throw std::domain_error("Invalid setup pointer");
    if (!task.parent) throw std::domain_error("Invalid window pointer");
    if (runGuarded(task.parent, [&] { requireWholeStep(*task.setup); })) return UserTaskResult::Cancel;
    if (!task.setup->isModified()) return UserTaskResult::Proceed;
    if (!isAllowed(FileHandlingFlags::PromptSaveModified)) {
        const bool savesSilently = isAllowed(FileHandlingFlags::SilentFileOverwrite) &&
                                   !isAllowed(FileHandlingFlags::DiscardModifiedFiles);
        return savesSilently ? saveTo(task, silentTarget(*task.setup)) : UserTaskResult::Skip;
    }
    switch (askToSave(task)) {
        case wxID_SAVE:
            return save(task);
        case wxID_SAVEAS:
            return saveAs(task);
        default:
            return UserTaskResult::Cancel;
    }
}

UserTaskResult SetupSaver::save(const UserTask& task) {
    if (!task.setup) return UserTaskResult::Cancel;
    if (!task.setup->canSaveInPlace()) return saveAs(task);
    const int answer = isAllowed(FileHandlingFlags::PromptSaveModified) && task.setup->isFileChangedByOthers()
                           ? askToReplace(task)
                           : int(wxID_SAVE);
    if (answer == wxID_SAVEAS) return saveAs(task);
    return answer == wxID_SAVE ? saveTo(task, task.setup->getFilePath()) : UserTaskResult::Cancel;
}

String proposedSetupPath(const Setup& setup) {
    const auto proposed = setup.findPart<ProposedSetupPath>();
    return setup.getFilePath().empty() && proposed ? proposed->path : setup.getFilePath();
}

UserTaskResult SetupSaver::saveAs(const UserTask& task) {
    if (!task.setup || !isAllowed(FileHandlingFlags::PromptSaveModified)) return UserTaskResult::Cancel;
    String path = proposedSetupPath(*task.setup);
    if (!task.setup->getFilePath().empty())
        path = fittingPath(*task.setup);
    else if (!path.empty())
        path = withFileExtension(*task.setup, path);
    BrowseSetupDialog dialog(task.parent, translate("Save Setup"), BrowseSetupMode::SaveSetup, path,
                             task.setup->getDisplayType().id);
    if (!saveWith(dialog, task)) return UserTaskResult::Cancel;
    quor::setLastFolder("last_setup", dialog.currentFolder());
    return resultOf(runGuarded(task.parent, [&] { saved.emit(*task.setup); }));
}

UserTaskResult SetupSaver::saveAsNewVersion(const UserTask& task) {
    if (!task.setup) return UserTaskResult::Cancel;
    const String& path = task.setup->getFilePath();
    return path.empty() ? saveAs(task)
                        : saveTo(task, quor::makeNumberedName(withFileExtension(*task.setup, path)));
}

UserTaskResult SetupSaver::saveTo(const UserTask& task, const String& path) {
    if (!task.setup) return UserTaskResult::Cancel;
    if (!write(task, path)) return UserTaskResult::Cancel;
    return resultOf(runGuarded(task.parent, [&] { saved.emit(*task.setup); }));
}

UserTaskResult SetupSaver::saveScreenPackage(const UserTask& task) {
    if (!task.setup) return UserTaskResult::Cancel;
    BrowseSetupDialog dialog(
        task.parent, translate("Save Screen Package"), BrowseSetupMode::ExportScreenPackage,
        quor::getLastFolder("last_screen_pkg", "Setups/Screens"), task.setup->getDisplayType().id);
    if (!saveWith(dialog, task)) return UserTaskResult::Cancel;
    quor::setLastFolder("last_screen_pkg", dialog.currentFolder());
    return UserTaskResult::Proceed;
}
