/*
 * Saves setups on behalf of the user, and asks when a file is missing, read-only or changed by
 * others. The public methods choose a path and all end in `write`, which prepares the file from
 * the setup, writes it in abortable work, and updates the setup only after that succeeded. The
 * active file handling flags decide whether dialogs may appear; without them, a method saves
 * silently, skips or cancels. Dialogs that choose a file call back into `write` through a `Trial`,
 * so they stay open until saving succeeds or the user gives up.
 */
#include "exchange/setup_saver.h"

#include <chrono>
#include <functional>
#include <optional>
#include <stdexcept>
#include <utility>

#include <wx/utils.h>

#include "exchange/browse_setup_dialog.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "framework/services/message_suppression.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/typed_text.h"

using quor::FileHandlingFlags;
using quor::String;
using quor::translate;
using namespace std::chrono_literals;

namespace {

bool isAllowed(FileHandlingFlags flag) {
    return has(quor::activeFileHandlingFlags(), flag);
}

UserTaskResult resultOf(bool isDone) {
    return isDone ? UserTaskResult::Proceed : UserTaskResult::Cancel;
}

/// Returns the setup's path with the extension of its display. Appends a number if a new name is taken.
String fittingPath(const Setup& setup) {
    const String path = withFileExtension(setup, setup.getFilePath());
    // A setup that can be saved in place keeps its name even though the file exists, as that file
    // is its own. Any other existing file is left alone by taking a numbered name.
    return setup.canSaveInPlace() || !quor::pathExists(path) ? path : quor::makeNumberedName(path);
}

/// Returns the path for saving a setup without asking for a name.
String silentTarget(const Setup& setup) {
    if (!setup.getFilePath().empty()) return fittingPath(setup);
    const String folder = quor::getLastFolder("last_setup", "Setups");
    return quor::makeNumberedName(withFileExtension(setup, quor::appendPath(folder, "Untitled")));
}

/// The time before a progress dialog is shown. Saving usually takes less.
constexpr auto unnoticed = 3s;

// Returns the id of the chosen link. Saving in place is offered only if the setup allows it, so
// the caller must treat any id other than the two for saving as a refusal.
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

String describeChangedFile(const Setup& setup) {
    return translate("\"%0\" has been changed by another program since it was opened.")
        .arg(setup.getFileName());
}

/// Asks whether to replace the file, as another program has changed it.
int askToReplace(const UserTask& task) {
    const qwx::TaskDialogDescription description{
        .title = task.title,
        .icon = FindThemedPng("save.48x48"),
        .mainInstruction = translate("Replace Changed File?"),
        .content = describeChangedFile(*task.setup),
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

/// Asks whether to save to another file, as the setup's own is read-only.
int askForAnotherFile(const UserTask& task) {
    const qwx::TaskDialogDescription description{
        .title = task.title,
        .icon = FindThemedPng("save.48x48"),
        .mainInstruction = translate("Save As Another File?"),
        .content = translate("\"%0\" is read-only.").arg(task.setup->getFileName()),
        .commandLinks = {{.id = wxID_SAVEAS,
                          .label = translate("Save As"),
                          .icon = FindThemedPng("saveas"),
                          .note = translate("Save the setup with a new file name.")}},
        .buttons = {{.id = wxID_CANCEL, .label = translate("Cancel")}},
    };
    return qwx::TaskDialog(task.parent, description).ShowModal();
}

/// Changes the notes without losing the steps to redo.
void changeNotes(Setup& setup, const String& notes) {
    const quor::CommandHistory* const history = setup.getUndoHistory();
    std::optional<NoUndoScope> isNoStep;
    // A new undo step would discard the steps that can still be redone. If there are such steps,
    // the notes are changed outside the history; otherwise the change becomes an ordinary step
    // that can be undone.
    if (history && history->canRedo()) isNoStep.emplace(setup);
    setNotes(setup, notes);
}

/// Throws if a script tries to save while a dialog waits in the middle of an undo step.
void requireWholeStep(const Setup& setup) {
    // An open macro alone is no reason to refuse, and neither is a dialog alone. Together they
    // mean that a step is half done, and the file would get a state that the user never sees as
    // complete.
    const quor::CommandHistory* const history = setup.getUndoHistory();
    if (history && history->isMacroOpen() && !qwx::openModalDialogs().empty())
        throw quor::Exception(translate("The setup is being changed. The open dialog must be closed first."));
}

/// Prepares the file with the new notes. The setup itself gets them only after the file is written.
PreparedSetupFile prepare(Setup& setup, const String& path, const std::optional<String>& notes) {
    if (!notes || *notes == getNotes(setup)) return PreparedSetupFile(setup, path);
    // The notes are set just while the file is prepared, and cancelling the scope takes them back.
    // If writing fails later, the setup has nothing to restore.
    SetupUndoScope forAMoment(setup, String());
    setNotes(setup, *notes);
    PreparedSetupFile file(setup, path);
    forAMoment.cancel();
    // Taken again after the cancelling, as `write` compares it with the setup's count to detect
    // changes made during the writing. The count from the time of the temporary notes could
    // differ.
    file.changeCount = setup.getChangeCount();
    return file;
}

/// Tries to save to a path. Returns false if that fails; the user has then been told why.
using Trial = std::function<bool(const UserTask& inDialog, const String& path, const String& notes)>;

/// Shows the dialog until saving succeeds. Returns false if the user cancels.
bool choosePath(BrowseSetupDialog& dialog, const UserTask& task, const Trial& trial) {
    dialog.setNotes(getNotes(*task.setup));
    // Messages and progress of a trial must appear above the file dialog and not above the window
    // behind it, so the trial gets a copy of the task with the dialog as parent.
    UserTask inDialog = task;
    inDialog.parent = &dialog;
    // The notes are read at each trial, so that edits made after a failed one are included. The
    // function refers to local variables, which live until `ShowModal` has returned.
    dialog.setTrial([&](const String& path) { return trial(inDialog, path, dialog.notes()); });
    if (dialog.ShowModal() != wxID_OK) return false;
    // The progress dialog and the file dialog close together, which leaves no window with the focus.
    if (wxWindow* const window = wxGetTopLevelParent(task.parent)) window->Raise();
    return true;
}

bool chooseFile(const UserTask& task, const Trial& trial) {
    // Without permission to ask, no dialog may appear. `saveAs` then reports a cancelled task.
    if (!task.setup || !isAllowed(FileHandlingFlags::PromptSaveModified)) return false;
    // The proposal depends on what is known: the setup's own path is fitted and numbered if
    // needed, a merely proposed path just gets the right extension, and with neither the path
    // stays empty.
    String path = proposedSetupPath(*task.setup);
    if (!task.setup->getFilePath().empty())
        path = fittingPath(*task.setup);
    else if (!path.empty())
        path = withFileExtension(*task.setup, path);
    BrowseSetupDialog dialog(task.parent, translate("Save Setup"), BrowseSetupMode::SaveSetup, path,
                             task.setup->getDisplayType().id);
    if (!choosePath(dialog, task, trial)) return false;
    quor::setLastFolder("last_setup", dialog.selectedFolder());
    return true;
}

enum class Obstacle { None, ReadOnly, ChangedByOthers };

/// Returns the reason why the user must be asked before the setup's own file is replaced. Can be called in
/// any thread.
Obstacle findObstacle(const String& path, const SetupFileStamp& known, const std::string& knownDigest) {
    if (quor::isReadOnlyFile(path)) return Obstacle::ReadOnly;
    const SetupFileStamp present = readFileStamp(path);
    const bool isKnown = present == SetupFileStamp() || present == known ||
                         (!knownDigest.empty() && readFileDigest(path) == knownDigest);
    return isKnown ? Obstacle::None : Obstacle::ChangedByOthers;
}

/// Checks the file of the task's setup, unless it may be replaced in any case. Returns nothing if the user
/// has aborted the check.
std::optional<Obstacle> findObstacle(const UserTask& task) {
    // If nobody may be asked and overwriting is allowed, the answer wouldn't matter, so the file
    // isn't looked at.
    if (!isAllowed(FileHandlingFlags::PromptSaveModified) && isAllowed(FileHandlingFlags::AllowFileOverwrite))
        return Obstacle::None;
    const Setup& setup = *task.setup;
    const auto digest = setup.findPart<SetupFileDigest>();
    // Captures copies, so that the work, which may run in another thread, touches neither the task
    // nor the setup.
    const auto look = [path = setup.getFilePath(), known = setup.getFileStamp(),
                       knownDigest = digest ? digest->value : std::string()] {
        return findObstacle(path, known, knownDigest);
    };
    return runUnlessAborted(task.parent, translate("Saving"), look, unnoticed);
}

} // namespace

SetupSaver& SetupSaver::instance() {
    static SetupSaver saver;
    return saver;
}

// A proposed path counts only while the setup has no path of its own, so it loses its effect once
// the setup is saved.
String proposedSetupPath(const Setup& setup) {
    const auto proposed = setup.findPart<ProposedSetupPath>();
    return setup.getFilePath().empty() && proposed ? proposed->path : setup.getFilePath();
}

bool isUserBusy() {
    return qwx::isTyping() || qwx::gtk::openMenuArea() || wxGetMouseState().LeftIsDown() ||
           !qwx::openModalDialogs().empty();
}

// Proceed means that the setup is unmodified or has been saved, Skip that it stays modified
// because saving silently isn't allowed, and Cancel that the caller must stop. Missing pointers
// are errors of the caller and throw before anything is shown.
UserTaskResult SetupSaver::promptSave(const UserTask& task) {
    if (!task.setup) throw std::domain_error("Invalid setup pointer");
    if (!task.parent) throw std::domain_error("Invalid window pointer");
    // `runGuarded` returns true if the function has thrown.
    if (runGuarded(task.parent, [&] { requireWholeStep(*task.setup); })) return UserTaskResult::Cancel;
    if (!task.setup->isModified()) return UserTaskResult::Proceed;
    if (!isAllowed(FileHandlingFlags::PromptSaveModified)) {
        // Saving silently needs its own flag, and the flag for discarding changes takes precedence
        // over it.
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

// A setup that can't be saved in place goes to `saveAs` at once. Otherwise its file is checked
// first, and an obstacle leads to a question before anything is written.
UserTaskResult SetupSaver::save(const UserTask& task) {
    if (!task.setup) return UserTaskResult::Cancel;
    if (!task.setup->canSaveInPlace()) return saveAs(task);
    qwx::gtk::forgetInput(); // the user may type on, and these keys must not answer a message
    const std::optional<Obstacle> obstacle = findObstacle(task);
    if (obstacle == Obstacle::ReadOnly)
        return askForAnotherFile(task) == wxID_SAVEAS ? saveAs(task) : UserTaskResult::Cancel;
    if (obstacle == Obstacle::ChangedByOthers) return replaceIfWanted(task);
    // An empty `obstacle` means that the user has aborted the check. That counts as cancelled, and
    // nothing is written.
    return resultOf(obstacle && write(task, task.setup->getFilePath()));
}

UserTaskResult SetupSaver::saveAs(const UserTask& task) {
    return resultOf(chooseFile(task, [this](const UserTask& inDialog, const String& path,
                                            const String& notes) { return writeAs(inDialog, path, notes); }));
}

UserTaskResult SetupSaver::saveNewVersion(const UserTask& task) {
    if (!task.setup) return UserTaskResult::Cancel;
    const String& path = task.setup->getFilePath();
    if (path.empty()) return saveAs(task);
    const String latest = withFileExtension(*task.setup, path);
    // Finding a free name has to look at the disk, which can be slow, so it can be aborted like
    // the writing. The function holds its own copy of the path.
    const std::optional<String> next = runUnlessAborted(
        task.parent, translate("Saving"), [latest] { return quor::makeNumberedName(latest); }, unnoticed);
    return resultOf(next && write(task, *next));
}

UserTaskResult SetupSaver::saveTo(const UserTask& task, const String& path) {
    return resultOf(task.setup && writeAs(task, path));
}

UserTaskResult SetupSaver::saveScreenPackage(const UserTask& task) {
    if (!task.setup) return UserTaskResult::Cancel;
    BrowseSetupDialog dialog(
        task.parent, translate("Save Screen Package"), BrowseSetupMode::ExportScreenPackage,
        quor::getLastFolder("last_screen_pkg", "Setups/Screens"), task.setup->getDisplayType().id);
    // Calls `write` and not `writeAs`, so `savedAs` isn't emitted for a package.
    const auto trial = [this](const UserTask& inDialog, const String& path, const String& notes) {
        return write(inDialog, path, notes);
    };
    if (!choosePath(dialog, task, trial)) return UserTaskResult::Cancel;
    // The folder is remembered after a successful save, separately from the folder for setups.
    quor::setLastFolder("last_screen_pkg", dialog.selectedFolder());
    return UserTaskResult::Proceed;
}

// Keeps the content of the current setup, which must exist, after its file is gone. If it can be
// saved in place, it keeps its path and is marked as modified. Otherwise it loses the path, which
// remains as a proposal for the next dialog.
void SetupSaver::noteDeletedFile() {
    Setup& setup = *CurrentSetup::instance().get();
    // A copy, as the path is still needed after `clearFilePath`.
    const String path = setup.getFilePath();
    if (setup.canSaveInPlace()) {
        // This file isn't written. It just carries the path, the count and the stamp to
        // `noteSaved`.
        PreparedSetupFile file(setup, path);
        file.changeCount = 0; // 0 marks the setup as modified
        file.stamp = setup.getFileStamp();
        setup.noteSaved(file);
    } else {
        setup.clearFilePath();
        setup.attach(std::make_shared<ProposedSetupPath>(path));
    }
    fileDeleted.emit();
}

/// Writes the setup. Returns false, and leaves the setup unchanged, if that fails or the user aborts it.
/// Failures are shown.
bool SetupSaver::write(const UserTask& task, const String& path, const std::optional<String>& notes) {
    bool isWritten = false;
    const bool hasFailed = runGuarded(task.parent, [&] {
        Setup& setup = *task.setup;
        requireWholeStep(setup);
        // Shared with the work, which can go on after the user has aborted it and this method has
        // returned. Everything it writes was taken from the setup beforehand.
        const auto file = std::make_shared<PreparedSetupFile>(prepare(setup, path, notes));
        const auto work = [file](quor::WorkProgress& progress) {
            file->write(&progress);
            // The value itself doesn't matter. It makes the result of finished work differ from
            // the empty result of an aborted one.
            return true;
        };
        qwx::gtk::forgetInput();
        {
            const wxBusyCursor busy;
            isWritten = runUnlessAborted(task.parent, translate("Saving"), work, unnoticed).has_value();
        }
        if (!isWritten) {
            // A slow disk may still have written the file. The next save recognises the file by its digest.
            if (path == setup.getFilePath()) setup.attach(std::make_shared<SetupFileDigest>(file->digest));
            return;
        }
        // Must be compared before the notes are changed, since that can raise the count. If it is
        // 7 before and after the writing and the notes make it 8, the file's count becomes 8 and
        // the setup counts as saved. If an edit during the writing made it 8, the file keeps 7,
        // and the setup stays modified.
        const bool isUnchanged = setup.getChangeCount() == file->changeCount;
        if (notes && *notes != getNotes(setup)) changeNotes(setup, *notes);
        if (isUnchanged) file->changeCount = setup.getChangeCount();
        setup.noteSaved(*file);
        if (setup.getSetupKind() != Setup::Kind::ScreenPackage) saved.emit(setup);
    });
    // An exception after the writing, such as one from a receiver of `saved`, also makes the
    // result false, although the file exists by then.
    return isWritten && !hasFailed;
}

bool SetupSaver::writeAs(const UserTask& task, const String& path, const std::optional<String>& notes) {
    // Must be copied before writing, as `noteSaved` can give the setup its new path.
    const String former = task.setup->getFilePath();
    if (!write(task, path, notes)) return false;
    // Emitted when a setup moves from one path to another. The first save of a setup without a
    // path doesn't count.
    if (!former.empty() && former != path) savedAs.emit(*task.setup);
    return true;
}

// Without permission to ask, the other program's changes are kept: the reason is left as the last
// message and the task is cancelled.
UserTaskResult SetupSaver::replaceIfWanted(const UserTask& task) {
    if (!isAllowed(FileHandlingFlags::PromptSaveModified)) {
        quor::MessageSuppression::setLastMessage(describeChangedFile(*task.setup));
        return UserTaskResult::Cancel;
    }
    const int answer = askToReplace(task);
    if (answer == wxID_SAVEAS) return saveAs(task);
    // An answer other than Replace writes nothing and cancels the task.
    return resultOf(answer == wxID_SAVE && write(task, task.setup->getFilePath()));
}
