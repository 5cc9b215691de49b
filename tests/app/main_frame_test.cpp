/*
 * Drives the main window, the setup commands, the saver and the store of unsaved changes through
 * live wx windows, and checks the open setup, the titles and the files on disk. The fixture sends
 * the user data, state and document folders to one temporary folder that lasts as long as the
 * process, so files from one test can still be there in the next. A test puts a setup into the
 * shared CurrentSetup, queues an answer with inNextDialog before the call that opens the dialog,
 * and then looks at the result. Main windows are held by weak references, and runUntil keeps
 * events going until the closed window is really gone.
 */
#include "app/main_frame.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <filesystem>

#include <fcntl.h>
#include <gtk/gtk.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <wx/uiaction.h>

#include "app/plug_ins.h"
#include "app/settings/recent_files.h"
#include "app/settings/user_settings.h"
#include "app/shell/config_page_sidebar.h"
#include "app/shell/configure_tab.h"
#include "app/shell/new_setup_dialog.h"
#include "app/shell/start_up_setup.h"
#include "app/shell/undo_history_panel.h"
#include "app/shell/unsaved_setup.h"
#include "app/shell/window_title.h"
#include "can/database/import_dbc_dialog.h"
#include "docking/main_dock_panel.h"
#include "exchange/browse_setup_dialog.h"
#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "gauges/gauge_model.h"
#include "screens/library/screen_reduction.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/model/serial_restriction.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/single_panel.h"
#include "setup/store/ids.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "support/obstacles.h"
#include "support/temporary_folder.h"
#include "support/thrown_message.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/notification.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/modal_dialogs.h"

using quor::String;

// Atomic because the test sets it while other threads may be asking for a file's status. A waiting
// thread goes on only after the value is false and notify_all has been called, in that order.
static std::atomic<bool> diskSleeps = false;

/// Replaces the system's `stat`. Files in a folder called "sleeping" are on a disk that takes time to wake.
extern "C" [[gnu::visibility("default")]] int lookOnDisk(const char* path, struct stat* status) noexcept
    __asm__("stat");
// The label on the declaration gives this function the linker symbol `stat`, while its C++ name
// stays distinct from the system's declaration. Default visibility lets shared libraries find it,
// too.
int lookOnDisk(const char* path, struct stat* status) noexcept {
    // Blocks only while the flag is true, so a path below "sleeping" is looked up at once as long
    // as no test has set it.
    if (std::strstr(path, "/sleeping/")) diskSleeps.wait(true);
    // Asks the kernel directly, because calling `stat` would end up here again. AT_FDCWD and the
    // flags 0 keep the usual meaning: relative paths start at the working directory and symbolic
    // links are followed. On failure, syscall sets errno and returns -1, as callers of `stat`
    // expect.
    return int(syscall(SYS_newfstatat, AT_FDCWD, path, status, 0));
}

namespace {

/// Returns the temporary folder for the user's data.
String userFolder() {
    // Static, so that the folder is made at the first call, is the same for each fixture and goes
    // when the process ends.
    static const TemporaryFolder home;
    return quor::fromSystemPath(home.path);
}

// Presses a button by its id without the mouse. The cast to a reference throws std::bad_cast if
// the control is no button of ours, so a test can't go on with the wrong control.
void answer(wxDialog& dialog, wxWindowID button) {
    dynamic_cast<qwx::ButtonBase&>(*dialog.FindWindow(button)).press();
}

// Gives each test the shared current setup and commands that work on the frame of the base class.
// Tests that need the whole program window create an AppMainFrame of their own beside it.
class MainFrames : public ModalDialogTest {
  protected:
    MainFrames() {
        using quor::ProgramFolder;
        // The folders are redirected before the body of a test runs, so what it saves, and the
        // "Unsaved" folder it looks into, stay out of the real user's data.
        for (const auto kind : {ProgramFolder::UserData, ProgramFolder::State, ProgramFolder::Documents})
            quor::overrideKnownFolder(kind, userFolder());
        quor::setAppSettings(&UserSettings::instance());
    }
    ~MainFrames() override {
        // The current setup is a singleton that outlives the test, so a setup left in it would
        // reach the next one. It is dropped while the application settings are still in place.
        current.set(nullptr);
        quor::setAppSettings(nullptr);
    }

    // Renames the current setup as one undoable step, which ends when the scope does. There must
    // be a current setup, as its pointer is used unchecked. Callers pass different names where a
    // second edit must differ from the first.
    void edit(const char* name = "Night race") {
        const SetupUndoScope scope(*current.get(), "Rename");
        current.get()->getInfoItem()->setString(VID_NAME, name);
    }
    // Saves through the saver itself and not through the commands. It queues no answer, so it
    // suits only saves that ask nothing. Afterwards the setup is unmodified and belongs to the
    // returned path.
    String save(const char* name) {
        const String path = quor::appendPath(userFolder(), name);
        EXPECT_EQ(SetupSaver::instance().saveTo(UserTask(frame, "Save", current.get()), path),
                  UserTaskResult::Proceed);
        return path;
    }

    CurrentSetup& current = CurrentSetup::instance();
    SetupCommands commands{*frame};
};

/// This is a separate suite because features stay plugged in.
class MainFramesWithFeatures : public MainFrames {
  protected:
    // The base constructor has run by now, so features are plugged in with the folders and
    // settings already replaced.
    MainFramesWithFeatures() { plugIntoSetups(); }
};

// With no setup open, the import dialog must appear and stay. It goes once a setup arrives.
TEST_F(MainFramesWithFeatures, ADatabaseThatIsNamedAtTheStartWaitsForTheSetup) {
    const TemporaryFolder databases;
    const String path((databases.path / "car.DBC").string());
    // A minimal database with one message, of id 1 and 8 bytes. The ending of the file name is in
    // capitals, so the test also covers names that aren't in lower case.
    quor::writeFileBytes(path, "BO_ 1 Engine: 8 ECU\n");
    current.set(nullptr);
    // wx deletes a closed top-level window later, from the event loop. The weak reference becomes
    // null at that moment, which is why the tests wait for it after Close instead of deleting the
    // window.
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    window->startUp({path}, true);
    EXPECT_TRUE(findIn<ImportDbcDialog>(*window));
    current.set(Setup::createNew(DISPLAY_MVK4));
    EXPECT_TRUE(runUntil([&] { return !findIn<ImportDbcDialog>(*window); }));
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(MainFramesWithFeatures, ToolWindowsLeaveEveryPageItsRoom) {
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    current.set(Setup::createNew(DISPLAY_JW34));
    ConfigureTab& pages = window->parts().pages;
    // What is left for a page when the tab is at its smallest: a tab at least 900 wide with a
    // sidebar of 200 would leave 700. The height is not reduced, since the sidebar stands beside
    // the page.
    const wxSize room = pages.GetMinSize() - wxSize(pages.sidebar().GetMinWidth(), 0);
    for (const ConfigurePage& row : configurePages()) {
        if (!pages.isOffered(row.key)) continue;
        // The page is created if need be, and its sizer tells the least size at which all its
        // controls fit. A page that needs more than the room would be cut off.
        const wxSize needed = pages.ensurePage(row.key)->GetSizer()->GetMinSize();
        EXPECT_LE(needed.x, room.x) << row.key;
        EXPECT_LE(needed.y, room.y) << row.key;
    }
    current.set(nullptr);
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(MainFramesWithFeatures, AScreenThatIsNamedAtTheStartGoesIntoAnUnusedPage) {
    const TemporaryFolder packages;
    const String path((packages.path / "rain.qvnscreen").string());
    const auto source = Setup::createNew(DISPLAY_JW24);
    // Edits the screen part of either setup within an undo scope, so that the source and the
    // target are changed in the same way.
    const auto change = [](::Setup& setup, const auto& edit) {
        const SetupUndoScope step(setup, "Edit");
        edit(setup.part<Screen>());
    };
    // The page is taken from index 3 of the source, so the test can tell that the package goes to
    // a free page and not to the index it came from.
    change(*source, [](Screen& screen) { screen.page(3)->setName("Rain"); });
    makeScreenPackage(*source, 3)->saveAs(path);
    current.set(Setup::createNew(DISPLAY_JW24));
    // A gauge makes page 1 of the target a used one. The package must therefore leave it as
    // "Screen 1" and go to page 2, which is then called "2: Rain".
    change(*current.get(),
           [](Screen& screen) { screen.page(1)->gaugeModel().createGauge(GAUGE_VT_BAR, {10, 10, 40, 80}); });

    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    window->startUp({path}, true);
    EXPECT_EQ(pageName(*current.get(), 1), "Screen 1");
    EXPECT_EQ(pageName(*current.get(), 2), "2: Rain");
    // The setup has been changed, so closing the window with it still open could ask a question
    // that nobody here answers.
    current.set(nullptr);
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

} // namespace

// Follows one setup through its states. The asterisk and "[Modified]" come with the edit and go
// with the save, whereas the serial number stays, because it is part of the setup.
TEST_F(MainFrames, TheTitleTellsWhatIsOpen) {
    EXPECT_EQ(windowTitle(nullptr), "QUOR Varneth");
    current.set(Setup::createNew(DISPLAY_JW34));
    EXPECT_EQ(windowTitle(current.get().get()), "Untitled - QUOR Varneth");
    edit();
    EXPECT_EQ(windowTitle(current.get().get()), "*Untitled [Modified] - QUOR Varneth");
    // The setup is already modified here, so this step shows only that the number is added to the
    // title, not whether a restriction alone counts as a change.
    storeSerialRestriction(current.get()->getInfoItem()->storeItem(), std::vector<uint32_t>{1234});
    EXPECT_EQ(windowTitle(current.get().get()), "*Untitled [Modified] (SN: 1234) - QUOR Varneth");
    save("engine.jw34.qvn");
    EXPECT_EQ(windowTitle(current.get().get()), "engine.jw34.qvn (SN: 1234) - QUOR Varneth");
}

TEST_F(MainFrames, TheStatusBarTellsWhenNothingCanBePasted) {
    current.set(Setup::createNew(DISPLAY_JW34));
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    wxTheApp->SetTopWindow(window);
    const auto shownText = [&] { return String(window->GetStatusBar()->GetStatusText()); };
    EXPECT_EQ(shownText(), "Ready");
    settle();
    // Nothing that has the focus takes a paste, so the shortcut must leave an explanation in the
    // status bar. The edit that follows must clear it again.
    press('V', wxMOD_CONTROL);
    EXPECT_EQ(shownText(), "Nothing can be pasted here");
    edit();
    EXPECT_EQ(shownText(), "Ready");
    current.set(nullptr);
    // Later tests share the same application object, so it gets the fixture's frame back before
    // this window goes.
    wxTheApp->SetTopWindow(frame);
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(MainFrames, ChangesAreLostOnlyWhenTheUserSaysSo) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const String other = save("other.jw34.qvn");
    edit();
    // Holding the old setup keeps its address in use. A setup opened later can't get the same
    // address by chance, so comparing the pointers below is reliable.
    const std::shared_ptr<::Setup> edited = current.get();

    // Must be queued before the command, which returns only when its modal dialog has been
    // answered.
    inNextDialog([](wxDialog& dialog) { answer(dialog, wxID_CANCEL); });
    EXPECT_FALSE(commands.open(other));
    EXPECT_EQ(current.get(), edited);
    EXPECT_TRUE(current.history()->canUndo());

    // "No" gives up the edit: another setup object is now current, it is unmodified, and its path
    // is first among the recent files.
    inNextDialog([](wxDialog& dialog) { answer(dialog, wxID_NO); });
    EXPECT_TRUE(commands.open(other));
    EXPECT_NE(current.get(), edited);
    EXPECT_FALSE(current.get()->isModified());
    EXPECT_EQ(UserSettings::instance().recentFiles.at(0), other);

    edit("Wet race");
    // The file to open is the one that is already open, so "Wet race" can be read back only if
    // saving comes before opening.
    inNextDialog([](wxDialog& dialog) { answer(dialog, wxID_SAVE); });
    EXPECT_TRUE(commands.open(other));
    EXPECT_EQ(current.get()->getInfoItem()->getString(VID_NAME), "Wet race");

    edit();
    {
        // Overwriting silently is no permission to give up changes, so the command must refuse.
        // This scope ends before the next one starts, which keeps the two sets of flags from
        // mixing.
        const quor::FileHandlingScope automated(quor::FileHandlingFlags::SilentFileOverwrite);
        EXPECT_FALSE(commands.open(other)) << "nobody can be asked";
    }
    const quor::FileHandlingScope automated(quor::FileHandlingFlags::Automated);
    EXPECT_TRUE(commands.open(other));
}

TEST_F(MainFrames, WhatOthersHaveWrittenIsReplacedOnlyOnRequest) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const String path = save("shared.jw34.qvn");
    edit();
    // The old content with something added, so the file differs in its bytes and not only in its
    // time.
    const std::string theirs = quor::readFileBytes(path) + "theirs";
    quor::writeFileBytes(path, theirs);
    inNextDialog([](wxDialog& dialog) { answer(dialog, wxID_CANCEL); });
    EXPECT_FALSE(commands.save());
    EXPECT_EQ(quor::readFileBytes(path), theirs);
    inNextDialog([](wxDialog& dialog) { answer(dialog, wxID_SAVE); });
    EXPECT_TRUE(commands.save());
    edit("Day race");
    // Changes the time but not the content. No answer is queued for the save that follows, as it
    // must not ask.
    EXPECT_TRUE(quor::touchFile(path));
    EXPECT_TRUE(commands.save()) << "the file is our own, whatever its time";
}

TEST_F(MainFrames, WhatIsBeingTypedIsSavedAndAskedAbout) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const String path = save("typed.jw34.qvn");
    auto* const name = new qwx::TextEdit(frame);
    // The setup learns of the text only when the field commits it. Until then, what has been typed
    // exists in the field alone.
    name->committed.connect(name, [this](const String& text) { edit(text.toUtf8().c_str()); });
    settle();
    click(*name);
    type("wet");
    // The focus is still in the field, so the command itself has to make the field commit before
    // it writes. The file is opened anew to see what has reached the disk.
    EXPECT_TRUE(commands.save());
    EXPECT_EQ(Setup::openShared(path)->getInfoItem()->getString(VID_NAME), "wet");

    // After the save, this text is the only change. Unless the field commits before the check for
    // changes, the setup would look unmodified and nothing would be asked.
    type("ter");
    inNextDialog([](wxDialog& dialog) { answer(dialog, wxID_CANCEL); });
    EXPECT_FALSE(commands.mayCloseSetup());
}

TEST_F(MainFrames, ABrokenFileLeavesTheOpenSetup) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const std::shared_ptr<::Setup> open = current.get();
    const String path = quor::appendPath(userFolder(), "broken.jw34.qvn");
    quor::writeFileBytes(path, "no setup");
    // The error is reported by a native GTK dialog, which inNextDialog doesn't serve, so it is
    // confirmed with the keyboard.
    inNextNativeDialog([this](GtkDialog*) { press(WXK_RETURN); });
    EXPECT_FALSE(commands.open(path));
    EXPECT_EQ(current.get(), open);
}

// Covers the three results: Proceed when the task may go on, Skip when an automated task leaves
// the changes unsaved, and Cancel when the user declines or no name can be chosen.
TEST_F(MainFrames, TasksSaveAsFarAsTheyMayAsk) {
    using quor::FileHandlingFlags;
    current.set(Setup::createNew(DISPLAY_JW34));
    const UserTask task(frame, "Upload setup", current.get());
    SetupSaver& saver = SetupSaver::instance();
    EXPECT_EQ(saver.promptSave(task), UserTaskResult::Proceed) << "nothing has changed";
    edit();
    {
        const quor::FileHandlingScope automated(FileHandlingFlags::Automated);
        EXPECT_EQ(saver.promptSave(task), UserTaskResult::Skip);
        EXPECT_TRUE(current.get()->isModified());
        EXPECT_EQ(saver.saveAs(task), UserTaskResult::Cancel) << "nobody can choose a name";
    }
    inNextDialog([](wxDialog& dialog) {
        EXPECT_FALSE(dialog.FindWindow(wxID_SAVE)) << "there is no file yet";
        answer(dialog, wxID_CANCEL);
    });
    EXPECT_EQ(saver.promptSave(task), UserTaskResult::Cancel);
    // Stays in force to the end of the test. A setup without a file is now saved under a name made
    // from "Untitled", and the new version after it gets another path, both without a question.
    const quor::FileHandlingScope silent(FileHandlingFlags::SilentFileOverwrite);
    EXPECT_EQ(saver.promptSave(task), UserTaskResult::Proceed);
    EXPECT_FALSE(current.get()->isModified());
    EXPECT_TRUE(quor::fileName(current.get()->getFilePath()).StartsWith(wxS("Untitled")));
    const String first = current.get()->getFilePath();
    EXPECT_EQ(saver.saveNewVersion(task), UserTaskResult::Proceed);
    EXPECT_NE(current.get()->getFilePath(), first);
}

TEST_F(MainFrames, NewSetupsAreChosenFromAList) {
    inNextDialog([this](wxDialog& dialog) {
        // The list must open with the usual display type selected, before the test selects
        // another.
        EXPECT_EQ(dynamic_cast<NewSetupDialog&>(dialog).selectedDisplayType(), commands.usualDisplayType());
        keepPicture(dialog, "new_setup");
        dynamic_cast<NewSetupDialog&>(dialog).selectDisplayType(DISPLAY_MVK4);
        answer(dialog, wxID_OK);
    });
    EXPECT_TRUE(commands.createNew());
    EXPECT_EQ(current.get()->getDisplayType().id, DISPLAY_MVK4);
    inNextDialog([](wxDialog& dialog) { answer(dialog, wxID_CANCEL); });
    EXPECT_FALSE(commands.createNew());
}

TEST_F(MainFrames, WhoeverAnswersADialogThatAScriptHasOpenedIsAskedForHisChanges) {
    current.set(Setup::createNew(DISPLAY_JW34));
    edit();
    const auto open = current.get();
    // The command is called as a script would call it, yet a person answers the dialog. The
    // changes must then be asked about, although automated commands otherwise go on without a
    // question.
    const quor::FileHandlingScope automated(quor::FileHandlingFlags::Automated);
    wxTimer user; // answers both dialogs, which follow one another at once
    user.Bind(wxEVT_TIMER, [](wxTimerEvent&) {
        // The last entry is the newest top-level window. If that is no dialog, the cast gives null
        // and this tick does nothing; the same goes for a dialog that isn't modal and active yet.
        // The timer repeats, so a later tick answers.
        auto* const dialog = dynamic_cast<wxDialog*>(wxTopLevelWindows.GetLast()->GetData());
        if (!dialog || !dialog->IsModal() || !dialog->IsActive()) return;
        // The list of new setups is accepted and the question after it is cancelled, so the
        // command as a whole must fail and leave the edited setup open.
        answer(*dialog, dynamic_cast<NewSetupDialog*>(dialog) ? wxID_OK : wxID_CANCEL);
    });
    user.Start(50);
    EXPECT_FALSE(commands.createNew());
    EXPECT_EQ(current.get(), open);
}

TEST_F(MainFrames, TheWindowComesBackAsItWasLeft) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const String path = save("last.jw34.qvn");
    // Opening puts the path first among the recent files, from which the start without any path
    // takes it below.
    ASSERT_TRUE(commands.open(path));
    current.set(nullptr);
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    window->startUp({}, true);
    EXPECT_EQ(current.get()->getFilePath(), path);
    // The title is brought up to date by a posted event, which has to run before the title is
    // read.
    runPosted();
    EXPECT_EQ(String(window->GetTitle()), "last.jw34.qvn - QUOR Varneth");
    wxMenuBar* const menus = window->GetMenuBar();
    const int history = menus->FindMenuItem(wxS("Edit"), wxS("History"));
    ASSERT_NE(history, wxNOT_FOUND);
    // The event goes to the menu that owns the item, as if it had been chosen there. ProcessEvent
    // needs an object that can be changed; the temporary one lives until the end of this
    // statement.
    menus->FindItem(history)->GetMenu()->ProcessEvent(*std::make_unique<wxCommandEvent>(wxEVT_MENU, history));
    auto* const panel = singlePanel<UndoHistoryPanel>(window);
    EXPECT_TRUE(panel->dockedWindow());
    ASSERT_TRUE(window->Close());
    ASSERT_TRUE(runUntil([&] { return !window; }));
    EXPECT_FALSE(current.get());

    // A second window in the same process stands for the next start. No menu is used this time, so
    // the panel can be docked only because the layout was remembered.
    window = new AppMainFrame;
    window->Show();
    window->startUp({}, true);
    EXPECT_TRUE(singlePanel<UndoHistoryPanel>(window)->dockedWindow());
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(MainFrames, UnitPreferencesOpenOnceAndGoWithTheirSetup) {
    current.set(Setup::createNew(DISPLAY_JW34));
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    const int units = window->GetMenuBar()->FindMenuItem(wxS("Configure"), wxS("Unit Preferences..."));
    ASSERT_NE(units, wxNOT_FOUND);
    // Counts the direct children by window name each time it is called, so it also notices a
    // second dialog or one that has gone.
    const auto countDialogs = [&] {
        return std::ranges::count_if(window->GetChildren(), [](const wxWindow* child) {
            return child->GetName() == wxS("UnitPreferencesDialog");
        });
    };
    for (int time = 0; time < 2; ++time) {
        wxCommandEvent chosen(wxEVT_MENU, units);
        window->GetMenuBar()->FindItem(units)->GetMenu()->ProcessEvent(chosen);
        EXPECT_EQ(countDialogs(), 1);
    }
    // The dialog belongs to the setup it was opened for. It goes in a later event, hence the wait.
    current.set(Setup::createNew(DISPLAY_MVK4));
    EXPECT_TRUE(runUntil([&] { return countDialogs() == 0; })) << "edits would go to the closed setup";
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

// The second argument of startUp tells whether the last run ended properly. With false and no
// path, the user is asked, and this answer must end with a setup open.
TEST_F(MainFrames, AfterACrashTheUserChoosesHowToBegin) {
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    inNextDialog([this](wxDialog& dialog) {
        keepPicture(dialog, "after_crash");
        answer(dialog, wxID_REVERT);
    });
    window->startUp({}, false);
    EXPECT_TRUE(current.get());
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(MainFrames, TheEndOfTheSessionCancelsADialogAndKeepsTheChanges) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const String path = save("kept.jw34.qvn");
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    edit();
    inNextDialog([&](wxDialog&) {
        // Writes the copy while the program goes on. Its note is on the disk, but findAll must not
        // offer it as long as this process owns it.
        window->parts().setups.keepChangesForNow();
        EXPECT_EQ(quor::findFiles(quor::getAppDataPath("Unsaved"), {"*.txt"})->size(), 1u);
        EXPECT_TRUE(UnsavedSetup::findAll().empty()) << "the program still runs";
        // The window's end is handed over as a callback and not called here, because this handler
        // runs inside the modal loop of the dialog.
        qwx::endModalDialogs(*window, [&] { window->end(); });
    });
    // The dialog lives only for this statement: ShowModal returns once the handler has ended it,
    // and it is destroyed before the wait for the window begins.
    NewSetupDialog(window, "New").ShowModal();
    ASSERT_TRUE(runUntil([&] { return !window; }));
    EXPECT_FALSE(current.get());

    window = new AppMainFrame;
    window->Show();
    // Changes kept at the end of a session are offered at the next start even though that session
    // ended properly.
    inNextDialog([](wxDialog& dialog) { answer(dialog, wxID_REVERT); });
    window->startUp({}, true);
    ASSERT_TRUE(current.get());
    EXPECT_EQ(current.get()->getInfoItem()->getString(VID_NAME), "Night race");
    EXPECT_TRUE(current.get()->isModified());
    EXPECT_TRUE(UnsavedSetup::findAll().empty()) << "another program would restore it, too";
    EXPECT_EQ(windowTitle(current.get().get()), "*kept.jw34.qvn [Modified] - QUOR Varneth");
    // Unlike the copy that was kept for now, this one is found by findAll at once, although the
    // process still runs.
    UnsavedSetup::keep(*current.get()); // the session ends again
    const std::vector<UnsavedSetup> again = UnsavedSetup::findAll();
    ASSERT_EQ(again.size(), 1u);
    for (const auto& file :
         std::filesystem::directory_iterator(quor::toSystemPath(quor::getAppDataPath("Unsaved"))))
        EXPECT_EQ(file.status().permissions() & std::filesystem::perms(0077), std::filesystem::perms::none)
            << file.path();
    EXPECT_EQ(again[0].path(), path);
    again[0].discard();
    // Leaves the setup unmodified, so that closing the window has nothing to ask or to keep.
    save("kept.jw34.qvn");
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
    EXPECT_TRUE(UnsavedSetup::findAll().empty());
}

TEST_F(MainFrames, WhatIsRestoredReplacesOnlyTheFileThatItWasMadeOf) {
    // Each round keeps changes to the same path. In the second, the file is overwritten after the
    // copy was made, so the copy no longer stems from what is on the disk.
    for (const bool isChangedByOthers : {false, true}) {
        current.set(Setup::createNew(DISPLAY_JW34));
        const String path = save("shared.jw34.qvn");
        edit();
        UnsavedSetup::keep(*current.get());
        current.set(nullptr);
        if (isChangedByOthers) quor::writeFileBytes(path, "their work");

        // A list of its own, so that the start doesn't turn to files that other tests have opened.
        RecentFiles none(quor::appendPath(userFolder(), "none.xml"));
        inNextDialog([&](wxDialog& dialog) {
            keepPicture(dialog, isChangedByOthers ? "restore_older" : "restore");
            // Restoring has the focus only if the file is unchanged. Otherwise, pressing Return
            // without reading must not choose it.
            EXPECT_EQ(wxWindow::FindFocus() == dialog.FindWindow(wxID_REVERT), !isChangedByOthers);
            answer(dialog, wxID_REVERT);
        });
        StartUpSetup(*frame, commands, none).open(true);
        ASSERT_TRUE(current.get());
        EXPECT_TRUE(current.get()->isModified());
        if (isChangedByOthers)
            inNextDialog([&](wxDialog& dialog) {
                EXPECT_TRUE(dialog.FindWindow(wxID_SAVEAS));
                answer(dialog, wxID_CANCEL);
            });
        // In the first round, save succeeds, replaces the file and clears the modified state. In
        // the second, the cancelled question makes it fail, "their work" stays and the setup
        // remains modified.
        EXPECT_EQ(commands.save(), !isChangedByOthers);
        EXPECT_EQ(quor::readFileBytes(path) == "their work", isChangedByOthers);
        EXPECT_EQ(current.get()->isModified(), isChangedByOthers);
        current.set(nullptr);
        EXPECT_TRUE(UnsavedSetup::findAll().empty());
    }
}

TEST_F(MainFrames, WhatIsKeptForACrashGoesWhenItIsSaved) {
    // Finds both files of a kept setup, the copy and its text note, so one kept setup counts as 2.
    const auto findCopies = [] {
        return *quor::findFiles(quor::getAppDataPath("Unsaved"), {"*.txt", "*.qvn"});
    };
    current.set(Setup::createNew(DISPLAY_JW34));
    save("crash.jw34.qvn");
    edit();
    UnsavedSetup::keepInBackground(*current.get());
    ASSERT_TRUE(runUntil([&] { return findCopies().size() == 2; }));
    const quor::StringList copies = findCopies();
    // The order of the two files isn't relied on: if the first is the note, the copy is at index
    // 1, otherwise at 0.
    const String copy = copies[copies[0].EndsWith(wxS("txt")) ? 1 : 0];
    EXPECT_EQ(Setup::openShared(copy)->getInfoItem()->getString(VID_NAME), "Night race");
    EXPECT_TRUE(UnsavedSetup::findAll().empty()) << "its program runs";

    current.get()->getInfoItem()->setString(VID_NAME, "Day race");
    UnsavedSetup::keepInBackground(*current.get());
    save("crash.jw34.qvn"); // either before or after the copy is written
    EXPECT_TRUE(runUntil([&] { return findCopies().empty(); }));
    // The first round undoes the edit after the copy has reached the disk, the second while it may
    // still be being written. Neither may leave files behind.
    for (const bool isWritten : {true, false}) {
        edit();
        UnsavedSetup::keepInBackground(*current.get());
        if (isWritten) {
            EXPECT_TRUE(runUntil([&] {
                UnsavedSetup::keepInBackground(*current.get()); // does nothing while it is busy
                return findCopies().size() == 2;
            }));
        }
        // Undoing returns the setup to its saved state. The next call then has nothing to keep and
        // must remove what was kept before.
        current.history()->undo();
        UnsavedSetup::keepInBackground(*current.get());
        EXPECT_TRUE(runUntil([&] { return findCopies().empty(); })) << "the edit has been undone";
    }
    edit();
    // No wait in between: the final copy must come out whole and single even if the background
    // work hasn't finished.
    UnsavedSetup::keepInBackground(*current.get());
    UnsavedSetup::keep(*current.get()); // the session ends meanwhile
    const std::vector<UnsavedSetup> found = UnsavedSetup::findAll();
    ASSERT_EQ(found.size(), 1u);
    const std::shared_ptr<::Setup> restored = found[0].restore();
    EXPECT_EQ(restored->getInfoItem()->getString(VID_NAME), "Night race");
    EXPECT_NE(messageThrownBy([&] { found[0].restore(); }), "") << "it has been restored already";
    found[0].discard();
    // Discarding an entry that has already been restored must leave a copy and a note on the disk.
    EXPECT_EQ(findCopies().size(), 2u);
}

TEST_F(MainFrames, WhoCantKeepChangesForACrashHearsOfIt) {
    current.set(Setup::createNew(DISPLAY_JW34));
    edit();
    UnsavedSetup::keepForNow(*current.get());
    const String copy = quor::findFiles(quor::getAppDataPath("Unsaved"), {"*.qvn"})->at(0);
    quor::deleteFile(copy);
    // A folder with something in it can be neither replaced by a file nor removed like one, so
    // writing the copy has to fail.
    std::filesystem::create_directories(quor::toSystemPath(copy) / "in the way");
    edit("Day race");
    const auto keep = [this] { UnsavedSetup::keepInBackground(*current.get()); };
    EXPECT_NO_THROW(keep()) << "the disk has yet to answer";
    // Work in the background can't throw into the call that started it. Its failure comes out of a
    // later call, so this one is repeated until it throws.
    const auto isToldWhy = [&] { return !messageThrownBy(keep).empty(); };
    EXPECT_TRUE(runUntil(isToldWhy));
    std::filesystem::remove_all(quor::toSystemPath(copy));
    // While there is no copy, each round calls the function again, which gives it the chance to
    // write once the obstacle is gone.
    EXPECT_TRUE(runUntil([&] { return quor::isRegularFile(copy) || isToldWhy(); }));
}

/// A pipe among the unsaved changes must not keep the program from starting.
TEST_F(MainFrames, UnsavedChangesAreOfferedWhateverStandsBesideThem) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const String path = save("sound.jw34.qvn");
    UnsavedSetup::keep(*current.get());
    const String other = quor::appendPath(quor::getAppDataPath("Unsaved"), "other.jw34.qvn");
    for (const Obstacle& obstacle : obstacles) {
        for (const char* const ending : {".txt", ".lock"}) {
            // Both files are written anew for each case, since the previous one has removed the
            // file it put the obstacle in place of.
            for (const String& file : {other, String(other + ".txt")}) quor::writeFileBytes(file, "x");
            const std::filesystem::path place = quor::toSystemPath(other + ending);
            // Makes room for the obstacle. For ".lock" there may be nothing to remove, which isn't
            // an error.
            std::filesystem::remove(place);
            obstacle.putAt(place);
            const std::vector<UnsavedSetup> found = UnsavedSetup::findAll();
            // Exactly one: the sound entry must be neither lost nor offered twice because of its
            // neighbour.
            EXPECT_EQ(std::ranges::count(found, path, &UnsavedSetup::path), 1) << obstacle.name << ending;
            std::filesystem::remove(place);
        }
    }
    for (const UnsavedSetup& unsaved : UnsavedSetup::findAll()) unsaved.discard();
}

TEST_F(MainFrames, TheFirstStartGoesOnWithoutADemoThatCannotBeRead) {
    const String folder = quor::getAppDataFolder(quor::ProgramFolder::UserData);
    const std::filesystem::path note = quor::toSystemPath(quor::appendPath(folder, "demosetup.txt"));
    // The obstacle stands where the note about the demo setup belongs, so reading it fails.
    obstacles[0].putAt(note);
    RecentFiles none(quor::appendPath(userFolder(), "none.xml"));
    std::string told;
    confirmNextMessage(told);
    StartUpSetup(*frame, commands, none).open(true);
    EXPECT_NE(told.find("demosetup.txt"), std::string::npos) << told;
    EXPECT_TRUE(current.get());
    // The folder is shared with later tests, whose start would otherwise run into the same
    // obstacle.
    std::filesystem::remove(note);
}

TEST_F(MainFrames, WhoClosesTheChoiceAfterACrashChoosesANewSetup) {
    RecentFiles none(quor::appendPath(userFolder(), "none.xml"));
    inNextDialog([this](wxDialog& choice) {
        // The second dialog opens right after the first, within the same call to open. Its answer
        // is queued when the first is destroyed, so that it can't be used up by the first.
        choice.Bind(wxEVT_DESTROY, [this, &choice](wxWindowDestroyEvent& event) {
            event.Skip();
            // Destroy events of child windows travel up to their parent, so without this check the
            // answer would be queued once for each control in the dialog.
            if (event.GetEventObject() != &choice) return;
            inNextDialog([](wxDialog& dialog) {
                dynamic_cast<NewSetupDialog&>(dialog).selectDisplayType(DISPLAY_MVK4);
                answer(dialog, wxID_OK);
            });
        });
        press(WXK_ESCAPE);
    });
    StartUpSetup(*frame, commands, none).open(false);
    ASSERT_TRUE(current.get());
    EXPECT_EQ(current.get()->getDisplayType().id, DISPLAY_MVK4);
}

TEST_F(MainFrames, WhoGivesUpTheFileOfASleepingDiskChooses) {
    current.set(Setup::createNew(DISPLAY_JW34));
    save("another car.jw34.qvn");
    current.set(nullptr);
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    shortWork = {};
    inNextDialog([this](wxDialog& progress) {
        progress.Bind(wxEVT_DESTROY, [this, &progress](wxWindowDestroyEvent& event) {
            event.Skip();
            if (event.GetEventObject() != &progress) return;
            inNextDialog([this](wxDialog& choice) {
                EXPECT_FALSE(current.get());
                answer(choice, wxID_EXIT);
            });
        });
        dynamic_cast<qwx::Dialog&>(progress).cancel();
    });
    // Set only after the test has saved its own file, and just before the start that looks up the
    // sleeping one.
    diskSleeps = true;
    window->startUp({"/sleeping/car.jw34.qvn"}, true);
    ASSERT_TRUE(runUntil([&] { return !window; }));
    // The flag falls only after the window has gone, so the test shows that closing doesn't wait
    // for the disk.
    diskSleeps = false;
    diskSleeps.notify_all();
}

// A path given at the start takes precedence over the question after a crash.
TEST_F(MainFrames, WhoStartsWithASetupAfterACrashGoesOnWithIt) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const String path = save("chosen.jw34.qvn");
    current.set(nullptr);
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    window->startUp({path}, false); // a question would wait for ever
    ASSERT_TRUE(current.get());
    EXPECT_EQ(current.get()->getFilePath(), path);
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(MainFrames, AKeyThatIsHeldSavesOnce) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const String path = save("held.jw34.qvn");
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    window->SetFocus();
    settle();
    int keys = 0, saved = 0;
    // Counts each arrival of the key, repeats included, and skips the event so that the shortcut
    // still gets it.
    window->Bind(wxEVT_CHAR_HOOK, [&](wxKeyEvent& event) {
        event.Skip();
        keys += event.GetKeyCode() == 'S';
    });
    SetupSaver::instance().saved.connect(&window->parts().setups, [&](const ::Setup&) { ++saved; });
    wxUIActionSimulator keyboard;
    for (const int modifiers : {int(wxMOD_CONTROL), wxMOD_CONTROL | wxMOD_ALT}) {
        // The second press shows that releasing the key makes the shortcut ready again.
        for (int press = 0; press < 2; ++press) {
            keys = saved = 0;
            keyboard.KeyDown('S', modifiers);
            // More than four arrivals prove that the key was repeating while held. Without that, a
            // single save would show nothing.
            EXPECT_TRUE(runUntil([&] { return keys > 4; }));
            keyboard.KeyUp('S', modifiers);
            settle();
            EXPECT_EQ(saved, 1);
        }
    }
    // Saving with Alt makes a new version each time, and two such presses were made: the first
    // gives "held000", the second "held001". Any repeat that got through would have raised the
    // number further.
    EXPECT_EQ(quor::fileName(current.get()->getFilePath()), "held001.jw34.qvn");
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(MainFrames, AKeyThatADialogHasEndedWithIsNotHeld) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const TemporaryFolder folder;
    // A folder of its own holds no other versions, so the first new one is certain to be number
    // 000.
    current.get()->saveAs(String((folder.path / "car.jw34.qvn").string()));
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    ASSERT_TRUE(runUntil([&] { return window->IsActive(); }));
    settle();
    gtk_window_set_focus(GTK_WINDOW(window->GetHandle()), nullptr); // as when the focus was deleted
    // Imitates dialogs ended with Escape: the window sees the key go down and is then activated
    // again, but never sees the key released. The following shortcut must not be taken for a
    // repeat.
    for (int dialog = 0; dialog < 2; ++dialog) {
        wxKeyEvent escape(wxEVT_CHAR_HOOK);
        escape.m_keyCode = WXK_ESCAPE;
        window->ProcessWindowEvent(escape);
        wxActivateEvent back(wxEVT_ACTIVATE, true, window->GetId());
        window->ProcessWindowEvent(back);
    }
    press('S', wxMOD_CONTROL | wxMOD_ALT);
    EXPECT_TRUE(runUntil([&] { return quor::fileName(current.get()->getFilePath()) == "car000.jw34.qvn"; }));
    window->Close();
    ASSERT_TRUE(runUntil([&] { return !window; }));
}

TEST_F(MainFrames, AScriptReplacesNoSetupWhileAQuestionAboutItIsOpen) {
    current.set(Setup::createNew(DISPLAY_JW34));
    const std::shared_ptr<::Setup> setup = current.get();
    edit();
    inNextDialog([&](wxDialog& dialog) {
        const quor::MessageSuppression quiet;
        // Automated commands may normally replace a modified setup without asking. Here they must
        // refuse, because the question that is open belongs to that very setup.
        const quor::FileHandlingScope files(quor::FileHandlingFlags::Automated);
        EXPECT_FALSE(commands.createNew(DISPLAY_JW34));
        answer(dialog, wxID_CANCEL);
    });
    EXPECT_FALSE(commands.mayCloseSetup());
    // The refusal and the cancelled question together must leave the same setup object in place.
    EXPECT_EQ(current.get(), setup);
}

TEST_F(MainFrames, TheChoiceAfterACrashDoesNotHoldUpTheEndOfTheSession) {
    wxWeakRef<AppMainFrame> window = new AppMainFrame;
    window->Show();
    // No choice is made at all: the dialog is ended from outside and the window closes. The start
    // must then stop without a setup and without opening another dialog.
    inNextDialog([&](wxDialog&) { qwx::endModalDialogs(*window, [&] { window->Close(); }); });
    window->startUp({}, false);
    EXPECT_FALSE(current.get());
    ASSERT_TRUE(runUntil([&] { return !window; }));
}
