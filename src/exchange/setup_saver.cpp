#include "exchange/setup_saver.h"

#include <algorithm>
#include <chrono>
#include <exception>
#include <functional>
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
#include "framework/services/desktop_files.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "framework/services/message_suppression.h"
#include "framework/services/quick_look.h"
#include "framework/services/timer_service.h"
#include "platform/loose_thread.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/run_unless_aborted.h"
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
using namespace std::chrono_literals;

namespace {

bool isAllowed(FileHandlingFlags flag) {
    return has(quor::activeFileHandlingFlags(), flag);
}

UserTaskResult resultOf(bool isDone) {
    return isDone ? UserTaskResult::Proceed : UserTaskResult::Cancel;
}

/// The path with the ending of the setup's files. What needs a new name replaces no file.
String fittingPath(const Setup& setup) {
    const String path = withFileExtension(setup, setup.getFilePath());
    return setup.canSaveInPlace() || !quor::pathExists(path) ? path : quor::makeNumberedName(path);
}

/// What Save As proposes for a setup with a file: one that can be written.
String writablePath(const Setup& setup) {
    const String path = fittingPath(setup);
    return quor::lookQuickly(path).findsReadOnlyFile ? quor::makeNumberedName(path) : path;
}

/// Where a setup is saved that may not ask for a name.
String silentTarget(const Setup& setup) {
    if (!setup.getFilePath().empty()) return fittingPath(setup);
    const String folder = quor::getLastFolder("last_setup", "Setups");
    return quor::makeNumberedName(withFileExtension(setup, quor::appendPath(folder, "Untitled")));
}

/// What shows for a moment takes the keyboard away from who goes on typing. No save on a usual disk lasts
/// longer.
constexpr auto unnoticed = 900ms;
/// Who waits for the file sees that the program does something.
constexpr auto longestHold = 80ms;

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

/// Somebody else has written the setup's file. `wxID_SAVE` replaces it all the same.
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

/// Likewise for a file that may not be replaced.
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

bool askToUseOpened(const UserTask& task) {
    const qwx::TaskDialogDescription description{
        .title = task.title,
        .icon = FindThemedPng("warning.48x48"),
        .mainInstruction = translate("Use the Older Version?"),
        .content =
            translate("\"%0\" has been changed by another program since it was opened. Open it again to "
                      "use its changes.")
                .arg(task.setup->getFileName()),
        .commandLinks = {{.id = wxID_OK,
                          .label = translate("Use the version that is open"),
                          .icon = FindThemedPng("tick"),
                          .note = translate("The changes of the other program will be missing.")}},
        // The Enter that has started the task may still be down.
        .buttons = {{.id = wxID_CANCEL, .label = translate("Cancel"), .flags = qwx::DialogButton::Default}},
    };
    return qwx::TaskDialog(task.parent, description).ShowModal() == wxID_OK;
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

/// The setup itself has the notes only when there is a file for them.
PreparedSetupFile prepare(Setup& setup, const String& path, const std::optional<String>& notes) {
    if (!notes || *notes == getNotes(setup)) return PreparedSetupFile(setup, path);
    SetupUndoScope forAMoment(setup, String());
    setNotes(setup, *notes);
    PreparedSetupFile file(setup, path);
    forAMoment.cancel();
    file.changeCount = setup.getChangeCount();
    return file;
}

/// Answers false for a path that didn't do, which the user has been told.
using Trial = std::function<bool(const UserTask& inDialog, const String& path, const String& notes)>;

/// False when the user gives up. The dialog stays open until a path does.
bool choosePath(BrowseSetupDialog& dialog, const UserTask& task, const Trial& trial) {
    dialog.setNotes(getNotes(*task.setup));
    UserTask inDialog = task;
    inDialog.parent = &dialog;
    dialog.setTrial([&](const String& path) { return trial(inDialog, path, dialog.notes()); });
    if (dialog.ShowModal() != wxID_OK) return false;
    // The progress went in the same moment, which leaves the keyboard to no window.
    if (wxWindow* const window = wxGetTopLevelParent(task.parent)) window->Raise();
    return true;
}

bool chooseFile(const UserTask& task, const Trial& trial) {
    if (!task.setup || !isAllowed(FileHandlingFlags::PromptSaveModified)) return false;
    String path = proposedSetupPath(*task.setup);
    if (!task.setup->getFilePath().empty())
        path = writablePath(*task.setup);
    else if (!path.empty())
        path = withFileExtension(*task.setup, path);
    BrowseSetupDialog dialog(task.parent, translate("Save Setup"), BrowseSetupMode::SaveSetup, path,
                             task.setup->getDisplayType().id);
    if (!choosePath(dialog, task, trial)) return false;
    quor::setLastFolder("last_setup", dialog.selectedFolder());
    return true;
}

/// What a thread does for which nobody may wait: a disk that has gone can hold it up for ever.
struct Writing {
    Writing(PreparedSetupFile file, const std::optional<SetupFileStamp>& replaced)
        : file(std::move(file)), replaced(replaced) {}

    void run() {
        const SetupFileStamp present = replaced ? readFileStamp(file.path) : SetupFileStamp();
        isOfOthers = present != SetupFileStamp() && present != *replaced;
        isReadOnly = replaced && quor::isReadOnlyFile(file.path);
        if (isOfOthers || isReadOnly) throw quor::OperationAbortedException();
        file.write(&progress);
    }

    static std::future<void> start(const std::shared_ptr<Writing>& writing) {
        std::future<void> end = writing->ended.get_future();
        platform::LooseThread::start([writing] {
            try {
                writing->run();
            } catch (...) {
                writing->failure = std::current_exception();
            }
            writing->ended.set_value();
        });
        return end;
    }

    PreparedSetupFile file;
    const std::optional<SetupFileStamp> replaced; ///< nothing where any file may go
    quor::WorkProgress progress;
    // Once it has ended:
    std::exception_ptr failure;
    // Of the file, which stays:
    bool isOfOthers = false;
    bool isReadOnly = false;
    std::promise<void> ended;
};

} // namespace

struct SetupSaver::Target {
    String path;
    std::optional<String> notes{};            ///< in place of the setup's
    std::optional<SetupFileStamp> replaced{}; ///< the only file that may be replaced without a question
    bool isNextVersion = false;
};

SetupSaver::Target SetupSaver::ownFile(const Setup& setup) {
    Target target{setup.getFilePath()};
    if (isAllowed(FileHandlingFlags::PromptSaveModified) || !isAllowed(FileHandlingFlags::AllowFileOverwrite))
        target.replaced = setup.getFileStamp();
    return target;
}

/// A file that is written while the user goes on, or waits.
struct SetupSaver::Work final : quor::GuardedObject {
    using Clock = std::chrono::steady_clock;

    Work(const UserTask& task, const Target& target)
        : window(task.parent),
          title(task.title),
          setup(task.setup),
          notes(target.notes),
          isCopy(!target.isNextVersion && !setup->getFilePath().empty() &&
                 setup->getFilePath() != target.path),
          writing(std::make_shared<Writing>(prepare(*setup, target.path, notes), target.replaced)),
          end(Writing::start(writing)) {}

    bool endsWithin(std::chrono::milliseconds time) const {
        return end.wait_for(time) == std::future_status::ready;
    }
    bool hasFailed() const { return endsWithin(0ms) && writing->failure; }
    std::chrono::milliseconds timeLeft() const {
        const auto lasts = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start);
        return std::max(unnoticed - lasts, 0ms);
    }

    /// Afterwards the setup is saved, or the answer tells why not.
    std::exception_ptr adopt() {
        const std::exception_ptr failure =
            endsWithin(0ms) ? writing->failure : std::make_exception_ptr(quor::OperationAbortedException());
        try {
            if (failure && !isDialogGone) return failure;
            const bool isUnchanged = setup->getChangeCount() == writing->file.changeCount;
            if (notes && *notes != getNotes(*setup)) changeNotes(*setup, *notes);
            if (failure) return failure;
            if (isUnchanged) writing->file.changeCount = setup->getChangeCount();
            setup->noteSaved(writing->file);
            return nullptr;
        } catch (...) {
            return std::current_exception();
        }
    }

    wxWeakRef<wxWindow> window;
    const String title;
    const std::shared_ptr<Setup> setup;
    const std::optional<String> notes;
    const bool isCopy;
    bool isDialogGone = false; ///< which had the notes until then
    const Clock::time_point start = Clock::now();
    bool isWantedAgain = false;
    const std::shared_ptr<Writing> writing;
    const std::future<void> end;
};

SetupSaver::SetupSaver() {
    CurrentSetup::instance().aboutToChange.connect(this, [this] { finish(); });
    quor::fileMoved().connect(this, &SetupSaver::followFile);
}

SetupSaver::~SetupSaver() = default;

SetupSaver& SetupSaver::instance() {
    static SetupSaver saver;
    return saver;
}

String proposedSetupPath(const Setup& setup) {
    const auto proposed = setup.findPart<ProposedSetupPath>();
    return setup.getFilePath().empty() && proposed ? proposed->path : setup.getFilePath();
}

bool isUserBusy() {
    return qwx::isTyping() || qwx::gtk::openMenuArea() || wxGetMouseState().LeftIsDown() ||
           !qwx::openModalDialogs().empty();
}

UserTaskResult SetupSaver::promptSave(const UserTask& task) {
    if (!task.setup) throw std::domain_error("Invalid setup pointer");
    if (!task.parent) throw std::domain_error("Invalid window pointer");
    finish();
    if (runGuarded(task.parent, [&] { requireWholeStep(*task.setup); })) return UserTaskResult::Cancel;
    if (!task.setup->isModified()) return resultOf(confirmOpenedVersion(task));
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

bool SetupSaver::confirmOpenedVersion(const UserTask& task) {
    const std::shared_ptr<Setup> setup = task.setup;
    if (setup->getFilePath().empty() || !isAllowed(FileHandlingFlags::PromptSaveModified)) return true;
    std::packaged_task<SetupFileStamp()> reading(
        [path = setup->getFilePath()] { return readFileStamp(path); });
    std::future<SetupFileStamp> present = reading.get_future();
    platform::LooseThread::start(std::move(reading));
    // Who stands beside the car can't wait for a disk that has gone.
    const auto lastMoment = std::chrono::steady_clock::now() + 3s;
    const auto isRead = [&present] { return present.wait_for(20ms) == std::future_status::ready; };
    const auto wait = [&](quor::WorkProgress& progress) {
        while (!isRead() && std::chrono::steady_clock::now() < lastMoment) progress.throwIfCancelled();
    };
    if (!runWithProgress(task.parent, translate("Looking at the setup's file"), wait)) return false;
    if (!isRead()) return true;
    const SetupFileStamp stamp = present.get();
    return stamp == SetupFileStamp() || stamp == setup->getFileStamp() || askToUseOpened(task);
}

UserTaskResult SetupSaver::save(const UserTask& task) {
    finish();
    if (!task.setup) return UserTaskResult::Cancel;
    return task.setup->canSaveInPlace() ? resultOf(write(task, ownFile(*task.setup))) : saveAs(task);
}

void SetupSaver::saveInBackground(const UserTask& task) {
    if (running && running->setup == task.setup) {
        if (!running->hasFailed()) {
            running->isWantedAgain = true;
            return;
        }
        // Who saves believes that the setup has its new name by now.
        if (running->writing->file.path != task.setup->getFilePath()) return finish();
        running.reset(); // only the newest failure matters
    }
    finish();
    if (!task.setup) return;
    if (!task.setup->canSaveInPlace()) return saveAsInBackground(task);
    start(task, ownFile(*task.setup));
}

UserTaskResult SetupSaver::saveAs(const UserTask& task) {
    finish();
    return resultOf(chooseFile(task, [this](const UserTask& inDialog, const String& path,
                                            const String& notes) { return write(inDialog, {path, notes}); }));
}

void SetupSaver::saveAsInBackground(const UserTask& task) {
    finish();
    chooseFile(task, [&](const UserTask& inDialog, const String& path, const String& notes) {
        if (!start(inDialog, {path, notes})) return false;
        // Most failures come at once: the user can choose another path then.
        if (running->endsWithin(longestHold / 2) && running->hasFailed()) return complete();
        running->window = task.parent;
        running->isDialogGone = true;
        return true;
    });
}

void SetupSaver::saveNewVersionInBackground(const UserTask& task) {
    finish();
    if (!task.setup) return;
    const String& path = task.setup->getFilePath();
    if (path.empty()) return saveAsInBackground(task);
    const String latest = withFileExtension(*task.setup, path);
    std::optional<String> next;
    {
        const KeysForLater typed(task.parent);
        next = runUnlessAborted(
            task.parent, translate("Saving"), [latest] { return quor::makeNumberedName(latest); },
            longestHold);
    }
    finish(); // what was begun meanwhile
    if (next) start(task, {.path = *next, .isNextVersion = true});
}

UserTaskResult SetupSaver::saveTo(const UserTask& task, const String& path) {
    return resultOf(task.setup && write(task, {path}));
}

UserTaskResult SetupSaver::saveScreenPackage(const UserTask& task) {
    if (!task.setup) return UserTaskResult::Cancel;
    BrowseSetupDialog dialog(
        task.parent, translate("Save Screen Package"), BrowseSetupMode::ExportScreenPackage,
        quor::getLastFolder("last_screen_pkg", "Setups/Screens"), task.setup->getDisplayType().id);
    const auto trial = [this](const UserTask& inDialog, const String& path, const String& notes) {
        return write(inDialog, {path, notes});
    };
    if (!choosePath(dialog, task, trial)) return UserTaskResult::Cancel;
    quor::setLastFolder("last_screen_pkg", dialog.selectedFolder());
    return UserTaskResult::Proceed;
}

void SetupSaver::followFile(const String& from, const String& to) {
    if (running && quor::pathAfterMove(running->writing->file.path, from, to) != running->writing->file.path)
        finish();
    const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
    if (!setup) return;
    const String path = proposedSetupPath(*setup), newPath = quor::pathAfterMove(path, from, to);
    if (path.empty() || newPath == path) return;
    if (setup->getFilePath().empty()) {
        setup->attach(std::make_shared<ProposedSetupPath>(newPath));
        return;
    }
    // What was being saved meanwhile has come to the old path.
    const bool isSavedThere = quor::pathExists(path) && !setup->isFileChangedByOthers();
    if (!isSavedThere || quor::moveFile(path, newPath)) setup->noteRenamed(newPath);
}

void SetupSaver::noteDeletedFile() {
    Setup& setup = *CurrentSetup::instance().get();
    const String path = setup.getFilePath();
    if (setup.canSaveInPlace()) {
        PreparedSetupFile file(setup, path);
        file.changeCount = 0; // that of no contents
        file.stamp = setup.getFileStamp();
        setup.noteSaved(file);
    } else {
        setup.clearFilePath();
        setup.attach(std::make_shared<ProposedSetupPath>(path));
    }
    fileDeleted.emit();
}

/// Answers false for a failure, which the user has seen, as do the next ones.
bool SetupSaver::start(const UserTask& task, const Target& target) {
    finish();
    const bool hasFailed = runGuarded(task.parent, [&] {
        requireWholeStep(*task.setup);
        running = std::make_unique<Work>(task, target);
        lookSoon();
    });
    return !hasFailed;
}

bool SetupSaver::write(const UserTask& task, const Target& target) {
    return start(task, target) && complete();
}

void SetupSaver::lookSoon() {
    quor::TimerService::instance().singleShot()->fired.connect(running.get(), [this] { look(); });
}

void SetupSaver::look() {
    if (!running) return;
    const bool hasEnded = running->endsWithin(0ms);
    const bool isTooSoon = !hasEnded && running->timeLeft() > 0ms;
    const bool isNoticed = !hasEnded || running->hasFailed() || running->notes;
    if (isTooSoon || (isNoticed && isUserBusy()))
        lookSoon();
    else
        complete();
}

bool SetupSaver::complete(std::chrono::seconds patience) {
    const auto work = std::exchange(running, nullptr);
    const auto lastMoment = Work::Clock::now() + patience;
    const auto wait = [&](quor::WorkProgress& shown) {
        quor::WorkProgress& progress = work->writing->progress;
        while (!work->endsWithin(20ms)) {
            shown.setFraction(progress.fraction());
            if (!shown.isCancelled() && Work::Clock::now() < lastMoment) continue;
            progress.cancel();
            work->endsWithin(longestHold);
            return;
        }
    };
    std::exception_ptr failure;
    {
        std::optional<KeysForLater> typed;
        if (!work->endsWithin(0ms)) {
            typed.emplace(work->window);
            runWithProgress(work->window, translate("Saving"), wait, std::min(work->timeLeft(), longestHold));
        }
        failure = work->adopt();
    }
    return tellEnd(*work, failure);
}

void SetupSaver::finish(std::chrono::seconds patience) {
    while (running) complete(patience);
}

bool SetupSaver::tellEnd(const Work& work, const std::exception_ptr& failure) {
    const bool hasFailed = runGuarded(work.window, [&] {
        if (failure) std::rethrow_exception(failure);
        if (work.setup->getSetupKind() == Setup::Kind::ScreenPackage) return;
        if (work.isCopy) savedAs.emit(*work.setup);
        saved.emit(*work.setup);
    });
    const UserTask again(work.window, work.title, work.setup);
    if (work.hasFailed() && work.writing->isReadOnly)
        return askForAnotherFile(again) == wxID_SAVEAS && saveAs(again) == UserTaskResult::Proceed;
    if (work.hasFailed() && work.writing->isOfOthers) return replaceIfWanted(again);
    if (!hasFailed && work.isWantedAgain && work.window && work.setup->isModified()) saveInBackground(again);
    return !hasFailed;
}

bool SetupSaver::replaceIfWanted(const UserTask& task) {
    if (!isAllowed(FileHandlingFlags::PromptSaveModified)) {
        quor::MessageSuppression::setLastMessage(describeChangedFile(*task.setup));
        return false;
    }
    const int answer = askToReplace(task);
    if (answer == wxID_SAVEAS) return saveAs(task) == UserTaskResult::Proceed;
    return answer == wxID_SAVE && saveTo(task, task.setup->getFilePath()) == UserTaskResult::Proceed;
}
