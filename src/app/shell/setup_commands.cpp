/*
 * Creates, opens, saves and closes the setup held by CurrentSetup, and guards its unsaved changes.
 * Both createNew() and openExisting() pass through mayCloseSetup() before they replace the setup,
 * so typed text is finished and the user is asked first. The save commands go through saveWith()
 * to SetupSaver. Apart from the commands, a timer that restarts itself stores the work at
 * intervals, and short texts in the status bar vanish on their own. addSetupCommands() connects
 * all this to the shell's actions and file openers, and adds undo and redo for the open setup's
 * history.
 */
#include "app/shell/setup_commands.h"

#include <chrono>
#include <memory>
#include <utility>

#include <wx/event.h>
#include <wx/eventfilter.h>
#include <wx/toplevel.h>
#include <wx/utils.h>

#include "app/settings/user_settings.h"
#include "app/shell/new_setup_dialog.h"
#include "app/shell/shell.h"
#include "app/shell/start_up_setup.h"
#include "app/shell/unsaved_setup.h"
#include "exchange/browse_setup_dialog.h"
#include "exchange/locked/locked_setup.h"
#include "exchange/open_setup.h"
#include "exchange/setup_saver.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/xml_codec.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/panels/current_setup.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/look_with_progress.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/notification.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/typed_text.h"
#include "widgets/windows/unread_text.h"

using quor::FileHandlingFlags;
using quor::String;
using quor::translate;
using quor::logging::Log;

namespace {

const std::shared_ptr<Setup>& openSetup() {
    return CurrentSetup::instance().get();
}

/// After a dialog, questions are allowed even for scripts.
constexpr FileHandlingFlags answeredByUser = FileHandlingFlags::Interactive;

/// Runs one of the saver's operations for the open setup.
bool saveWith(wxWindow& window, const char* title,
              const std::function<UserTaskResult(SetupSaver&, const UserTask&)>& operation) {
    // Typing is finished first, so that the text in a field is part of what gets saved. If that
    // fails, or no setup is open, the saver isn't called.
    if (!qwx::finishTyping() || !openSetup()) return false;
    const UserTask task(&window, translate(title), openSetup());
    return operation(SetupSaver::instance(), task) == UserTaskResult::Proceed;
}

/// Detects whether a key is held down, so that its repetitions can be ignored. The toolkit's own mark for
/// repeated keys is wrong.
class HeldKeyWatch final : public wxEventFilter {
  public:
    // The filter sees the events of the whole program before their handlers do. It must be removed
    // exactly once, which is why copying is forbidden: a copy's destructor would remove a filter
    // that was never added.
    HeldKeyWatch() { wxEvtHandler::AddFilter(this); }
    HeldKeyWatch(const HeldKeyWatch&) = delete;
    ~HeldKeyWatch() override { wxEvtHandler::RemoveFilter(this); }

    /// True while the program handles a repetition of a key that is held down.
    bool isRepeating() const { return isRepeated && qwx::gtk::isHandlingKey(); }

  private:
    int FilterEvent(wxEvent& event) override {
        // The activation of a window also counts as a release, which isn't always seen here.
        if (event.GetEventType() == wxEVT_KEY_UP || event.GetEventType() == wxEVT_ACTIVATE) {
            held = WXK_NONE;
            isRepeated = false;
        }
        if (event.GetEventType() == wxEVT_CHAR_HOOK) {
            const int key = static_cast<const wxKeyEvent&>(event).GetKeyCode();
            // The exchange stores the new key and returns the one before. Holding S gives WXK_NONE
            // first, so the first press isn't a repetition; the next event finds S already stored
            // and counts as one, until a release resets it.
            isRepeated = std::exchange(held, key) == key;
        }
        // The filter only watches: this result lets the event go on to its usual handlers.
        return Event_Skip;
    }

    int held = WXK_NONE;
    bool isRepeated = false;
};

} // namespace

uint16_t SetupCommands::usualDisplayType() const {
    // The id 0 stands for no type, whether no setup is open or its type has no id. The list of
    // selectable types must not be empty then.
    const uint16_t current = openSetup() ? openSetup()->getDisplayType().id : uint16_t(0);
    return current ? current : selectableDisplayTypes().front();
}

SetupCommands::SetupCommands(wxWindow& window) : window(window) {
    keepChangesNowAndThen();
}

bool SetupCommands::createNew() {
    Log::writeInfo("AppMainFrame::newSetupDialog");
    // With a single type there is nothing to choose, so the dialog is left out and the caller's
    // file handling flags stay in force.
    if (selectableDisplayTypes().size() == 1) return createNew(selectableDisplayTypes().front());
    NewSetupDialog dialog(&window, translate("New Setup"));
    dialog.selectDisplayType(usualDisplayType());
    if (dialog.ShowModal() != wxID_OK) return false;
    // The scope must last through the call below, because askToSave() reads the active flags
    // there.
    const quor::FileHandlingScope files(answeredByUser);
    return createNew(dialog.selectedDisplayType());
}

bool SetupCommands::createNew(uint16_t displayType) {
    Log::writeInfo("AppMainFrame::newSetup");
    if (!mayCloseSetup()) return false;
    // runGuarded() returns true if the work failed, hence the negation. If Setup::createNew()
    // throws, set() isn't reached and the old setup stays open.
    return !runGuarded(&window, [&] {
        const wxBusyCursor busy;
        CurrentSetup::instance().set(Setup::createNew(displayType));
    });
}

bool SetupCommands::open() {
    Log::writeInfo("AppMainFrame::openSetup");
    BrowseSetupDialog dialog(&window, translate("Open Setup"), BrowseSetupMode::OpenSetup);
    if (dialog.ShowModal() != wxID_OK) return false;
    // The folder is remembered before the file is opened, so it is kept even if the user then
    // cancels or the loading fails.
    quor::setLastFolder("last_setup", dialog.selectedFolder());
    const quor::FileHandlingScope files(answeredByUser);
    return openExisting(dialog.selectedPath()); // the dialog has checked that the file exists
}

bool SetupCommands::open(const String& path) {
    if (path.empty()) return false;
    const quor::QuickLook look = lookWithProgress(&window, path);
    // The message needs a definite answer that the file is missing. If the look ended without an
    // answer, the file may still exist, so nothing is claimed about it.
    if (look.isAnswered && !look.finds)
        showAppMessageBox(translate("Selected file does not exist"), wxOK, &window);
    return look.finds && openExisting(path);
}

bool SetupCommands::openExisting(const String& path) {
    if (!mayCloseSetup()) return false;
    Log::writeInfo("AppMainFrame::openSetup_i: ", path);
    bool isLoaded = false;
    // There are two ways to fail: an exception, which runGuarded() reports, and an abort by the
    // user, which load() returns as false without an error. The old setup stays open in both.
    if (runGuarded(&window, [&] { isLoaded = load(path); }) || !isLoaded) return false;
    const String note = describeMisleadingName(path, openSetup()->getDisplayType().id);
    if (!note.empty()) showAppMessageBox(note, wxOK, &window);
    return true;
}

bool SetupCommands::load(const String& path) {
    const wxBusyCursor busy;
    const std::shared_ptr<Setup> setup = openSetupWithProgress(&window, path);
    if (!setup) return false;
    // Both checks come before the open setup is touched, so an exception here leaves it in place.
    if (setup->getSetupKind() == Setup::Kind::ScreenPackage)
        throw quor::Exception(
            translate("\"%0\" is not an editable display setup.").arg(quor::fileName(path)));
    if (setup->getSetupKind() == Setup::Kind::Locked && hasDamagedImage(*setup->getInfoItem()))
        throw quor::Exception(
            translate("Could not open setup file\n%0\n\nIt is damaged. Copy it again from where "
                      "it came from, or open an earlier version.")
                .arg(path));
    // This must come before set(), while openSetup() still returns the old setup.
    letGoLater(openSetup());
    CurrentSetup::instance().set(setup);
    // A path gets here only after it was loaded, so files that fail to open don't enter the list
    // of recent files.
    if (has(quor::activeFileHandlingFlags(), FileHandlingFlags::UpdateRecentFiles))
        UserSettings::instance().recentFiles.add(path);
    return true;
}

bool SetupCommands::save() {
    Log::writeInfo("AppMainFrame::saveSetup");
    // A setup that can't be written back to its own file needs a new path from the user, so the
    // command turns into Save As.
    if (openSetup() && !openSetup()->canSaveInPlace()) return saveAs();
    return saveWith(window, "Save Setup", &SetupSaver::save);
}

bool SetupCommands::saveAs() {
    Log::writeInfo("AppMainFrame::saveSetupAs");
    return saveWith(window, "Save Setup As", &SetupSaver::saveAs);
}

bool SetupCommands::saveAs(const String& path) {
    Log::writeInfo("AppMainFrame::saveSetup: ", path);
    return saveWith(window, "Save Setup",
                    [&](SetupSaver& saver, const UserTask& task) { return saver.saveTo(task, path); });
}

bool SetupCommands::saveNewVersion() {
    Log::writeInfo("AppMainFrame::saveSetupNewVersion");
    return saveWith(window, "Save Setup As New Version", &SetupSaver::saveNewVersion);
}

bool SetupCommands::close() {
    Log::writeInfo("AppMainFrame::closeSetup");
    // Closing doesn't leave the program without a setup. The question about unsaved changes comes
    // from createNew(), which can refuse.
    return createNew(usualDisplayType());
}

bool SetupCommands::hasChanges() const {
    return openSetup() && openSetup()->isModified();
}

bool SetupCommands::mayCloseSetup() {
    Log::writeInfo("AppMainFrame::checkAndPromptSaveSetup");
    // Scripts can call this while a dialog uses the open setup.
    if (!qwx::openModalDialogs().empty()) {
        showAppMessageBox(translate("A dialog is open. It must be closed first."), wxOK, &window);
        return false;
    }
    // The order matters: hasChanges() doesn't see text that is still being typed, so finishing it
    // first turns it into a change that can be asked about. If typing can't be finished, the setup
    // stays open.
    return qwx::finishTyping() && (!hasChanges() || askToSave(Unsaved::Discard));
}

bool SetupCommands::askToSave(Unsaved choice) {
    Log::writeInfo("AppMainFrame::promptSaveSetup");
    // Without permission to ask, the flags decide for both choices: true lets the caller go on
    // without saving, false stops it. From here on a setup must be open.
    if (!has(quor::activeFileHandlingFlags(), FileHandlingFlags::PromptSaveModified))
        return has(quor::activeFileHandlingFlags(), FileHandlingFlags::DiscardModifiedFiles);

    qwx::TaskDialogDescription description{
        .title = wxGetTopLevelParent(&window)->GetLabel(),
        .mainInstruction = translate("Save Changes?"),
        .content = translate("The setup has unsaved modifications."),
        .buttons = {{.id = wxID_CANCEL, .label = translate("Cancel")}},
    };
    if (openSetup()->canSaveInPlace())
        description.commandLinks.push_back({.id = wxID_SAVE,
                                            .label = translate("Save"),
                                            .icon = FindThemedPng("save"),
                                            .note = openSetup()->getFileName()});
    description.commandLinks.push_back({.id = wxID_YES,
                                        .label = translate("Save As..."),
                                        .icon = FindThemedPng("saveas"),
                                        .note = translate("Save changes to the setup.")});
    // Both links make this method return true without saving. They differ in what the user is told
    // will happen to the changes, so the caller must pass the choice that fits what it does next.
    if (choice == Unsaved::Discard)
        description.commandLinks.push_back({.id = wxID_NO,
                                            .label = translate("Discard"),
                                            .icon = FindThemedPng("close"),
                                            .note = translate("Changes to the setup will be lost.")});
    else
        description.commandLinks.push_back({.id = wxID_IGNORE,
                                            .label = translate("Skip"),
                                            .icon = FindThemedPng("skip"),
                                            .note = translate("Continue without saving.")});
    // A save that fails or is cancelled brings the question back. For example, choosing Save As
    // and then cancelling makes saveAs() return false, and the user can still pick Discard or
    // Cancel.
    while (true) {
        switch (qwx::TaskDialog(&window, description).ShowModal()) {
            case wxID_SAVE:
                if (save()) return true;
                break;
            case wxID_YES:
                if (saveAs()) return true;
                break;
            case wxID_NO:
            case wxID_IGNORE:
                return true;
            // This covers Cancel and any other way of ending the dialog, so the changes are not
            // given up by accident.
            default:
                return false;
        }
    }
}

bool SetupCommands::keepChanges() {
    // The result is ignored on purpose: even if the typed text can't be taken over, the other
    // changes are still worth keeping.
    qwx::finishTyping();
    try {
        if (openSetup() && openSetup()->isModified()) UnsavedSetup::keep(*openSetup());
        // Having nothing to keep also counts as success.
        return true;
    } catch (const std::exception& error) {
        Log::writeError("The unsaved changes can't be kept: ", error.what());
        return false;
    }
}

// The text goes away after eight seconds or at the next move in the undo history, whichever comes
// first. Each of the two handlers switches the other off.
void SetupCommands::tellForAMoment(const String& text) {
    qwx::App* const app = qwx::App::instance();
    if (!app) return;
    app->showStatusText(text);
    constexpr std::chrono::seconds moment(8);
    lastTold = quor::TimerService::instance().singleShot(moment);
    lastTold->fired.connect(this, [this, app, shot = lastTold.get()] {
        // A newer text replaces lastTold, so an older timer must not clear it. With texts at 0 and
        // 5 seconds, a shot fired at 8 finds another timer here and does nothing; the second text
        // lasts until 13.
        if (lastTold.get() != shot) return;
        app->showStatusText({});
        nextStep.disconnect();
    });
    // The connection for the previous text goes first, even if there is no history now. Otherwise
    // it could wipe the new text at a step that doesn't concern it.
    nextStep.disconnect();
    quor::CommandHistory* const history = CurrentSetup::instance().history();
    if (!history) return;
    nextStep = history->positionChanged.connect(this, [this, app] {
        // With lastTold empty, the timer's comparison fails if it still fires.
        lastTold = {};
        app->showStatusText({});
        nextStep.disconnect();
    });
}

/// Warns once that unsaved changes can't be kept.
void SetupCommands::tellUnkeptChanges(const String& reason) {
    if (std::exchange(hasToldUnkeptChanges, true)) return;
    const String text =
        translate("Save often: if %0 crashes, unsaved changes are lost.").arg(String(quor::product::title));
    // The notification takes markup, so both texts are escaped, and only the line break between
    // them acts as a tag.
    qwx::NotificationController::showWarning(quor::XmlCodec::escaped(text) + "<br/>" +
                                             quor::XmlCodec::escaped(reason))
        ->key = "SetupCommands/unkept";
}

/// Stores unsaved changes every 20 seconds, but not in the middle of a step of editing.
void SetupCommands::keepChangesNowAndThen() {
    constexpr std::chrono::seconds workToLose(20);
    quor::TimerService::instance().singleShot(workToLose)->fired.connect(this, [this] {
        // This copy of the pointer keeps the setup alive until the handler is done.
        const std::shared_ptr<Setup> setup = openSetup();
        const quor::CommandHistory* const history = setup ? setup->getUndoHistory() : nullptr;
        // An open macro or a pressed left button, as in a drag, means that a step is half done.
        // This round is then skipped, and the next try comes 20 seconds later.
        const bool isWhole = !(history && history->isMacroOpen()) && !wxGetMouseState().LeftIsDown();
        try {
            if (setup && isWhole) UnsavedSetup::keepInBackground(*setup);
        } catch (const std::exception& error) {
            Log::writeError("The unsaved changes can't be kept yet: ", error.what());
            tellUnkeptChanges(error.what());
        }
        // Each shot fires once and starts the next one. This stands after the catch block so that
        // a failed attempt doesn't end the series.
        keepChangesNowAndThen();
    });
}

// Unlike keepChanges(), this leaves the user's typing alone, and a failure is only logged.
void SetupCommands::keepChangesForNow() {
    try {
        if (openSetup() && openSetup()->isModified()) UnsavedSetup::keepForNow(*openSetup());
    } catch (const std::exception& error) {
        Log::writeError("The unsaved changes can't be kept yet: ", error.what());
    }
}

void addSetupCommands(Shell& shell) {
    SetupCommands& setups = shell.setups;
    MainFrameActions& actions = shell.actions;
    shell.openers.add({isSetupFile, [&](const String& path) { setups.open(path); }});
    actions.add("fileNew", "new", [&] { setups.createNew(); });
    actions.add("fileOpen", "folder-open", [&] { setups.open(); });
    // Both save commands share one watch, which lives as long as one of their handlers does.
    // Without it, holding the shortcut would save over and over, or create one version after
    // another.
    const auto key = std::make_shared<HeldKeyWatch>();
    // Locked setups can't be edited, so they can't be saved either.
    actions.add(
        "fileSave", "save",
        [&setups, key] {
            if (!key->isRepeating()) setups.save();
        },
        isSetupEditable);
    actions.add("fileSaveAs", "saveas", [&] { setups.saveAs(); }, isSetupEditable);
    actions.add(
        "fileSaveNewVersion", nullptr,
        [&setups, key] {
            if (!key->isRepeating()) setups.saveNewVersion();
        },
        [] { return isSetupEditable() && !CurrentSetup::instance().get()->getFilePath().empty(); });
    actions.add("closeSetup", nullptr, [&] { setups.close(); }, isSetupOpen);
    actions.addSwitch("openLastSetupAtStartup", opensLastSetupAtStartup, setOpensLastSetupAtStartup);

    // The history is looked up at every call, because it changes with the open setup and may be
    // null.
    const auto canUndo = [] {
        const quor::CommandHistory* const steps = CurrentSetup::instance().history();
        return steps && steps->canUndo();
    };
    const auto canRedo = [] {
        const quor::CommandHistory* const steps = CurrentSetup::instance().history();
        return steps && steps->canRedo();
    };
    actions.add(
        "undo", "undo",
        [=] {
            Log::writeInfo("AppMainFrame::onUndo");
            // The check is repeated here because the action is also enabled while the user types,
            // when the history may have nothing to undo.
            if (canUndo()) CurrentSetup::instance().history()->undo();
        },
        [=] { return canUndo() || qwx::isTyping(); });
    actions.find("undo")->setTakesBackTyping();
    actions.add(
        "redo", "redo",
        [=] {
            Log::writeInfo("AppMainFrame::onRedo");
            if (canRedo()) CurrentSetup::instance().history()->redo();
        },
        canRedo);
}
