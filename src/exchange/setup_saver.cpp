#include "exchange/setup_saver.h"

#include <chrono>
#include <exception>
#include <future>
#include <optional>
#include <stdexcept>
#include <type_traits> // wx/weakref.h needs it
#include <utility>

#include <wx/utils.h>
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
#include "setup/panels/current_setup.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/run_with_progress.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/typed_text.h"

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

/// What shows for a moment takes the keyboard away from who goes on typing. No save on a usual disk lasts
/// longer.
constexpr std::chrono::milliseconds unnoticed(900);

/// Who saves goes on typing. The window gets those keys when this goes.
class KeysForLater {
  public:
    explicit KeysForLater(wxWindow* window) : typedIn(window ? wxGetTopLevelParent(window) : nullptr) {}
    ~KeysForLater() {
        if (typedIn) typed.passTo(*typedIn);
    }

  private:
    const wxWeakRef<wxWindow> typedIn;
    qwx::gtk::HeldKeys typed;
};

void saveWhileUserWaits(const UserTask& task, const String& path) {
    PreparedSetupFile file(*task.setup, path);
    const KeysForLater typed(task.parent);
    const auto write = [&](quor::WorkProgress& progress) { file.write(&progress); };
    if (!runWithProgress(task.parent, translate("Saving"), write, unnoticed))
        throw quor::OperationAbortedException();
    task.setup->noteSaved(file);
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

bool mustAskToReplace(const Setup& setup) {
    return isAllowed(FileHandlingFlags::PromptSaveModified) && setup.isFileChangedByOthers();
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
    SetupSaver::instance().finish();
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
    // The progress went in the same moment, which leaves the keyboard to no window.
    if (wxWindow* const window = wxGetTopLevelParent(task.parent)) window->Raise();
    if (dialog.notes() == notes) return true;
    // The setup has them only when there is a file for them.
    changeNotes(*task.setup, dialog.notes());
    return write(task, dialog.selectedPath());
}

} // namespace

struct SetupSaver::Background final : quor::GuardedObject {
    Background(SetupSaver& saver, const UserTask& task)
        : window(task.parent),
          title(task.title),
          setup(task.setup),
          file(*setup, setup->getFilePath()),
          worker(std::async(std::launch::async, [this, &saver] { write(saver); })) {}

    void write(SetupSaver& saver) {
        const auto tell = [&](void (SetupSaver::*what)()) {
            qwx::App::postToMainThread(this, [this, &saver, what] {
                if (saver.running.get() == this) (saver.*what)();
            });
        };
        auto written = std::async(std::launch::async, [this] { file.write(&progress); });
        while (written.wait_for(unnoticed) != std::future_status::ready) tell(&SetupSaver::showProgress);
        try {
            written.get();
        } catch (...) {
            failure = std::current_exception();
        }
        tell(&SetupSaver::end);
    }

    void adopt() {
        worker.wait();
        if (failure) return;
        try {
            setup->noteSaved(file);
        } catch (...) {
            failure = std::current_exception();
        }
    }

    const wxWeakRef<wxWindow> window;
    const String title;
    const std::shared_ptr<Setup> setup;
    bool isWantedAgain = false;
    bool isLong = false;
    quor::WorkProgress progress;
    PreparedSetupFile file;
    std::exception_ptr failure;
    std::future<void> worker; // ends before the others go
};

SetupSaver::SetupSaver() {
    CurrentSetup::instance().aboutToChange.connect(this, &SetupSaver::finish);
}

SetupSaver::~SetupSaver() = default;

SetupSaver& SetupSaver::instance() {
    static SetupSaver saver;
    return saver;
}

UserTaskResult SetupSaver::promptSave(const UserTask& task) {
    if (!task.setup) throw std::domain_error("Invalid setup pointer");
    if (!task.parent) throw std::domain_error("Invalid window pointer");
    finish();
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
    finish();
    if (!task.setup) return UserTaskResult::Cancel;
    if (!task.setup->canSaveInPlace()) return saveAs(task);
    const int answer = mustAskToReplace(*task.setup) ? askToReplace(task) : int(wxID_SAVE);
    if (answer == wxID_SAVEAS) return saveAs(task);
    return answer == wxID_SAVE ? saveTo(task, task.setup->getFilePath()) : UserTaskResult::Cancel;
}

void SetupSaver::saveInBackground(const UserTask& task) {
    if (running && running->setup == task.setup) {
        running->isWantedAgain = true;
        return;
    }
    finish();
    if (!task.setup || !task.setup->canSaveInPlace() || mustAskToReplace(*task.setup)) {
        save(task);
        return;
    }
    runGuarded(task.parent, [&] {
        requireWholeStep(*task.setup);
        running = std::make_unique<Background>(*this, task);
    });
}

void SetupSaver::finish() {
    while (running) {
        const auto save = std::exchange(running, nullptr);
        {
            const KeysForLater typed(save->window);
            const auto wait = [&](quor::WorkProgress& shown) {
                while (save->worker.wait_for(std::chrono::milliseconds(20)) != std::future_status::ready) {
                    if (shown.isCancelled()) save->progress.cancel();
                    shown.setFraction(save->progress.fraction());
                }
            };
            runWithProgress(save->window, translate("Saving"), wait,
                            save->isLong ? std::chrono::milliseconds(0) : unnoticed);
            save->adopt();
        }
        tellEnd(*save);
    }
}

/// Nothing may come between the user and what is being done.
void SetupSaver::showProgress() {
    const bool isUserBusy = qwx::isTyping() || qwx::gtk::openMenuArea() || wxGetMouseState().LeftIsDown() ||
                            !qwx::openModalDialogs().empty();
    running->isLong = true;
    if (!isUserBusy) finish();
}

void SetupSaver::end() {
    const auto save = std::exchange(running, nullptr);
    save->adopt();
    tellEnd(*save);
}

void SetupSaver::tellEnd(const Background& save) {
    const bool hasFailed = runGuarded(save.window, [&] {
        if (save.failure) std::rethrow_exception(save.failure);
        saved.emit(*save.setup);
    });
    if (!hasFailed && save.isWantedAgain && save.window && save.setup->isModified())
        saveInBackground(UserTask(save.window, save.title, save.setup));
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
