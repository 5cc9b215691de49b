/*
 * Saves setups in a temporary folder and checks what reaches the disk, what the user is asked and
 * what stays in the undo history. The system's fsync and stat are replaced for this program, so
 * atomic flags can make a disk hang or fail while a save runs on another thread. A test queues its
 * answers with inNextDialog before the call that opens the dialog, because that call returns only
 * after the dialog has closed. A test that blocks the disk has to release it again and, after a
 * cancelled save, wait for the loose threads before it looks at the files.
 */
#include "exchange/setup_saver.h"

#include <atomic>
#include <cerrno>
#include <cstring>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "exchange/browse_setup_dialog.h"
#include "framework/base/paths.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "platform/loose_thread.h"
#include "setup/model/setup_pages.h"
#include "support/held_key.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/files/file_browser_panel.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/modal_dialogs.h"

// diskWaits stops the saving thread in fsync and looks at network files in stat; diskFails makes
// fsync report an error. Setting a flag to false isn't enough to wake a thread that sleeps in
// wait(true): notify_all must follow.
static std::atomic<bool> diskWaits = false, diskFails = false;
static std::atomic<bool> folderWaits = false; ///< blocks the last step of each save

/// Replaces the system's function. A save calls it for the new file, and at its end for the folder.
extern "C" [[gnu::visibility("default")]] int fsync(int file) {
    struct stat status = {};
    // fstat works on the open descriptor and isn't the replaced stat, so this check can't hang
    // itself. It singles out folders, which lets a test stop a save after its file has been
    // written.
    if (fstat(file, &status) == 0 && S_ISDIR(status.st_mode)) folderWaits.wait(true);
    diskWaits.wait(true);
    if (diskFails) errno = EIO;
    // Goes straight to the kernel, as a call of fsync would end up in this function again. With
    // diskFails set nothing is flushed.
    return diskFails ? -1 : int(syscall(SYS_fsync, file));
}

// Counts looks at paths below a "setups" folder. It's incremented on the main thread alone, so a
// plain int will do as long as it's read there too.
int looksOfMainThread = 0;

/// Replaces the system's `stat`. For files in "network", it hangs as long as `diskWaits` is true.
extern "C" [[gnu::visibility("default")]] int lookOnNetwork(const char* path, struct stat* status) noexcept
    __asm__("stat");
// The declaration above gives this function the symbol name stat, so calls of stat are linked to
// it, while its C++ name doesn't clash with the header's declaration.
int lookOnNetwork(const char* path, struct stat* status) noexcept {
    if (std::strstr(path, "/network")) diskWaits.wait(true);
    if (wxIsMainThread() && std::strstr(path, "/setups/")) ++looksOfMainThread;
    // With AT_FDCWD and no flags this call does what stat does: relative paths start at the
    // working directory, and symbolic links are followed.
    return int(syscall(SYS_newfstatat, AT_FDCWD, path, status, 0));
}

namespace {

using quor::String;

class SetupSavers : public ModalDialogTest, protected NewSetup {
  protected:
    // The override holds for the whole process, so the destructor takes it back before the
    // temporary folder, a member, is destroyed.
    SetupSavers() { quor::overrideKnownFolder(quor::ProgramFolder::UserData, at("data")); }
    ~SetupSavers() override { quor::overrideKnownFolder(quor::ProgramFolder::UserData, {}); }

    String at(const char* name) const { return quor::fromSystemPath(folder.path / name); }
    // Answers the Save As dialog with a name and notes. The notes go into the dialog and not into
    // the setup, so the setup gets them only through the save. The handler may capture by
    // reference, as saveAs runs it before it returns.
    void saveWithNotes(const char* name, const char* notes) {
        inNextDialog([&](wxDialog& window) {
            auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
            dialog.setPath(at(name));
            dialog.setNotes(notes);
            dialog.accept();
        });
        EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Proceed);
        EXPECT_FALSE(setup->isModified());
    }

    // The flag must change before the notification: a woken thread reads it again and goes back to
    // sleep if it's still true.
    static void letDisk(bool go) {
        diskWaits = !go;
        diskWaits.notify_all();
    }
    // Reads the file from the disk, so it tells what was really written, whatever the setup in
    // memory contains. The file must exist, because the preview is used without a check.
    bool isSaved(const char* name, const char* channel) const {
        return bool(Setup::openPreview(at(name))->findChannelItem(channel));
    }

    const TemporaryFolder folder;
    // The frame and the setup belong to the base classes, which are complete before this member is
    // made.
    const UserTask task{frame, "Save Setup As", setup};
};

TEST_F(SetupSavers, NotesCostNothingThatCanBeRedone) {
    add(ChannelKind::Scalar, "Oil");
    setNotes(*setup, "Dry");
    add(ChannelKind::Scalar, "Water");
    // Takes back "Water" and then the notes "Dry", so two steps can be redone when the dialog
    // brings new notes.
    for (int step = 0; step < 2; ++step) history.undo();
    saveWithNotes("spa.jw24.qvn", "Wet");
    EXPECT_EQ(getNotes(*Setup::openPreview(at("spa.jw24.qvn"))), "Wet");

    // Both steps are still there. Had "Wet" become a step of its own, it would have cut them off.
    for (int step = 0; step < 2; ++step) history.redo();
    EXPECT_TRUE(setup->findChannelItem("Water"));
    EXPECT_EQ(getNotes(*setup), "Dry");
    EXPECT_TRUE(setup->isModified());
    // Going back leads to the saved state, which contains "Wet" and not the notes from before the
    // save.
    for (int step = 0; step < 2; ++step) history.undo();
    EXPECT_EQ(getNotes(*setup), "Wet");
    EXPECT_FALSE(setup->isModified());

    // Now the history is at its end, so new notes cost nothing when they become a step, and one
    // undo brings back "Dry".
    for (int step = 0; step < 2; ++step) history.redo();
    saveWithNotes("spa2.jw24.qvn", "Mixed");
    history.undo();
    EXPECT_EQ(getNotes(*setup), "Dry") << "notes are a step if nothing can be redone";
}

TEST_F(SetupSavers, KeepAskingUntilThereIsAFile) {
    setNotes(*setup, "Dry");
    // The position is compared at the end, because a failed attempt must not leave an undo step
    // for notes that were taken back.
    const unsigned steps = history.position();
    std::string told;
    inNextDialog([&](wxDialog& window) {
        auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
        dialog.setPath(at("spa.jw24.qvn"));
        // The folder vanishes after the path was chosen, so the save fails when the dialog is
        // accepted. The dialog then has to stay open with the notes typed so far, while the setup
        // keeps its own.
        std::filesystem::remove_all(folder.path);
        dialog.setNotes("Wet");
        confirmNextMessage(told);
        dialog.accept();
        EXPECT_TRUE(dialog.IsModal());
        EXPECT_EQ(dialog.notes(), "Wet");
        EXPECT_EQ(getNotes(*setup), "Dry");
        dialog.cancel();
    });
    EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Cancel);
    EXPECT_THAT(told, testing::HasSubstr("The file's folder doesn't exist"));
    EXPECT_EQ(getNotes(*setup), "Dry");
    EXPECT_EQ(history.position(), steps);
    EXPECT_TRUE(setup->getFilePath().empty());
}

TEST_F(SetupSavers, ReplaceNoFileWhenASetupNeedsAnotherName) {
    const std::shared_ptr<::Setup> made = ::Setup::createNew(DISPLAY_JW6);
    made->saveAs(at("car.jw6.qvn"));
    // A JW6 setup now has the ending of a JW24 file and needs another name when it's saved. The
    // next line puts a foreign file under the fitting name.
    std::filesystem::rename(folder.path / "car.jw6.qvn", folder.path / "car.jw24.qvn");
    quor::writeFileBytes(at("car.jw6.qvn"), "another one");
    const std::shared_ptr<::Setup> renamed = ::Setup::openShared(at("car.jw24.qvn"));
    setSetupName(*renamed, "Car 7");
    // Files may be overwritten without a question here, so nothing but the choice of a free name,
    // "car000.jw6.qvn", protects the foreign file.
    const quor::FileHandlingScope silently(quor::FileHandlingFlags::SilentFileOverwrite);
    EXPECT_EQ(SetupSaver::instance().promptSave({frame, "Upload", renamed}), UserTaskResult::Proceed);
    EXPECT_EQ(renamed->getFileName(), "car000.jw6.qvn");
    EXPECT_EQ(quor::readFileBytes(at("car.jw6.qvn")), "another one");
}

TEST_F(SetupSavers, SaveNothingThatIsHalfDone) {
    const quor::MessageSuppression quiet;
    // This scope stays open until the test ends, so the dialog below runs in the middle of an undo
    // step. Saving from there would write a half-finished import.
    const SetupUndoScope import(*setup, "Import");
    add(ChannelKind::Scalar, "Oil");
    wxDialog question(frame, wxID_ANY, wxS("Resolve"));
    inNextDialog([&](wxDialog& dialog) {
        EXPECT_EQ(SetupSaver::instance().saveTo(task, at("half.jw24.qvn")), UserTaskResult::Cancel);
        EXPECT_EQ(SetupSaver::instance().promptSave(task), UserTaskResult::Cancel);
        dialog.EndModal(wxID_OK);
    });
    question.ShowModal();
    EXPECT_FALSE(quor::pathExists(at("half.jw24.qvn")));
}

/// Presses keys without waiting until the program handles them.
void typeAhead(std::initializer_list<unsigned> symbols) {
    for (const unsigned symbol : symbols) const HeldKey key(symbol);
    // Waits until the display server has taken the key presses. Their events are then queued, but
    // the program hasn't handled them yet.
    gdk_display_sync(gdk_display_get_default());
}

TEST_F(SetupSavers, LeaveTheKeyboardToThePage) {
    SetupSaver& saver = SetupSaver::instance();
    ASSERT_EQ(saver.saveTo(task, at("spa.jw24.qvn")), UserTaskResult::Proceed);
    add(ChannelKind::Scalar, "Oil");
    auto* const edit = new qwx::TextEdit(frame);
    edit->SetFocus();
    settle();
    std::string told;
    frame->Bind(wxEVT_CHAR_HOOK, [&](wxKeyEvent& key) {
        // Other keys are skipped, which passes them on to the text field that has the focus.
        if (key.GetKeyCode() != 'S' || !key.ControlDown()) return key.Skip();
        // The keys are queued before the save starts, as if the user typed on without looking. The
        // final Return could confirm a message or a progress dialog if one of them took the
        // keyboard.
        typeAhead({GDK_KEY_o, GDK_KEY_i, GDK_KEY_l, GDK_KEY_space, GDK_KEY_t, GDK_KEY_Return});
        if (diskFails) confirmNextMessage(told); // the message waits until the user has stopped typing
        saver.save(task);
    });

    diskFails = true;
    press('S', wxMOD_CONTROL);
    diskFails = false;
    EXPECT_THAT(told, testing::HasSubstr("spa.jw24.qvn"));
    EXPECT_TRUE(setup->isModified());
    EXPECT_FALSE(isSaved("spa.jw24.qvn", "Oil"));

    // The first round may have left text in the field, so the second one starts with an empty
    // field.
    edit->setText({});
    edit->SetFocus();
    settle();
    press('S', wxMOD_CONTROL);
    // The queued keys may arrive after the save has returned, so the text is awaited and not
    // compared at once.
    EXPECT_TRUE(runUntil([&] { return edit->text() == "oil t"; })) << edit->text();
    EXPECT_FALSE(setup->isModified());
    EXPECT_TRUE(isSaved("spa.jw24.qvn", "Oil"));
}

TEST_F(SetupSavers, GiveUpADiskThatHangs) {
    SetupSaver& saver = SetupSaver::instance();
    ASSERT_EQ(saver.saveTo(task, at("spa.jw24.qvn")), UserTaskResult::Proceed);
    add(ChannelKind::Scalar, "Oil");
    // With no time granted to short work, the progress dialog appears for this save, which gives
    // the test something to cancel.
    shortWork = {};
    for (const bool endsProgram : {false, true}) {
        letDisk(false);
        inNextDialog([&](wxDialog& progress) {
            type("a b");
            press(WXK_ESCAPE);
            press(WXK_RETURN);
            EXPECT_TRUE(progress.IsModal()) << "the keys were meant for the page";
            EXPECT_FALSE(wxWindow::FindWindowByLabel(wxS("Aborting..."), &progress));
            // The two rounds cover both ways out: the dialog's button, and the closing of modal
            // dialogs when the program ends.
            endsProgram ? qwx::endModalDialogs(*frame, [] {}) : click(*findIn<qwx::Button>(progress));
        });
        EXPECT_EQ(saver.save(task), UserTaskResult::Cancel);
        EXPECT_TRUE(setup->isModified());
        // The disk answers only after the save has been given up. The thread that wakes then has
        // to notice this and must not replace the file.
        letDisk(true);
        EXPECT_TRUE(runUntil([] { return !platform::LooseThread::areAnyRunning(); }));
        EXPECT_FALSE(isSaved("spa.jw24.qvn", "Oil")) << "a cancelled save doesn't happen later";
        // One file means that the cancelled save has left no temporary file beside the setup.
        EXPECT_EQ(quor::findFiles(at(""), {"*"})->size(), 1u);
    }
}

TEST_F(SetupSavers, KnowTheirOwnFileWhenItsDiskWasSlowToTell) {
    SetupSaver& saver = SetupSaver::instance();
    ASSERT_EQ(saver.saveTo(task, at("spa.jw24.qvn")), UserTaskResult::Proceed);
    add(ChannelKind::Scalar, "Oil");
    shortWork = {};
    inNextDialog([this](wxDialog& progress) { click(*findIn<qwx::Button>(progress)); });
    // The save hangs in its last step, when the new file is already in place. Cancel therefore
    // leaves the setup modified although the disk has "Oil".
    folderWaits = true;
    EXPECT_EQ(saver.save(task), UserTaskResult::Cancel);
    folderWaits = false;
    folderWaits.notify_all();
    EXPECT_TRUE(runUntil([] { return !platform::LooseThread::areAnyRunning(); }));
    EXPECT_TRUE(setup->isModified());
    EXPECT_TRUE(isSaved("spa.jw24.qvn", "Oil"));
    add(ChannelKind::Scalar, "Water");
    const quor::FileHandlingScope askNothing(quor::FileHandlingFlags::None);
    // The file is newer than the last save that was reported as done. The saver must still
    // recognise it as its own, or it would treat the change as someone else's.
    EXPECT_EQ(saver.save(task), UserTaskResult::Proceed) << "no other program has changed the file";
    EXPECT_TRUE(isSaved("spa.jw24.qvn", "Water"));
}

TEST_F(SetupSavers, OfferAnotherNameInPlaceOfAReadOnlyFile) {
    setup->saveAs(at("car.jw24.qvn"));
    std::filesystem::permissions(folder.path / "car.jw24.qvn", std::filesystem::perms::owner_read);
    add(ChannelKind::Scalar, "Oil");
    bool isOffered = false;
    inNextDialog([&](wxDialog& question) {
        // The question must contain a button for another name. Cancelling it must write nothing,
        // neither to the old file nor to a copy.
        isOffered = question.FindWindow(wxID_SAVEAS) != nullptr;
        question.EndModal(wxID_CANCEL);
    });
    EXPECT_EQ(SetupSaver::instance().save(task), UserTaskResult::Cancel);
    EXPECT_TRUE(isOffered);
    EXPECT_TRUE(setup->isModified());
    EXPECT_FALSE(isSaved("car.jw24.qvn", "Oil"));
    EXPECT_EQ(quor::findFiles(at(""), {"*.qvn"})->size(), 1u) << "nobody has asked for a copy";

    std::string told;
    inNextDialog([&](wxDialog& window) {
        auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
        const String proposed = dialog.selectedPath();
        EXPECT_EQ(proposed, at("car000.jw24.qvn"));
        // Types the name of the read-only file as a user would. The dialog must refuse it and stay
        // open, so that the proposed name can still be accepted.
        findIn<qwx::FileBrowserPanel>(dialog)->setNameText("car.jw24.qvn");
        confirmNextMessage(told);
        dialog.accept();
        EXPECT_TRUE(dialog.IsModal());
        dialog.setPath(proposed);
        dialog.accept();
    });
    EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Proceed);
    EXPECT_THAT(told, testing::HasSubstr("\"car.jw24.qvn\" is read-only."));
    EXPECT_TRUE(isSaved("car000.jw24.qvn", "Oil"));
    EXPECT_FALSE(isSaved("car.jw24.qvn", "Oil"));
}

TEST_F(SetupSavers, ReplaceNoReadOnlyFileForAScript) {
    setup->saveAs(at("car.jw24.qvn"));
    quor::setReadOnly(at("car.jw24.qvn"), true);
    add(ChannelKind::Scalar, "Oil");
    // Permission to overwrite covers ordinary files. A read-only one is refused all the same, both
    // when saving in place and when its path is given.
    const quor::FileHandlingScope script(quor::FileHandlingFlags::Automated |
                                         quor::FileHandlingFlags::AllowFileOverwrite);
    SetupSaver& saver = SetupSaver::instance();
    for (const auto& save : {std::function([&] { return saver.save(task); }),
                             std::function([&] { return saver.saveTo(task, at("car.jw24.qvn")); })}) {
        const quor::MessageSuppression quiet;
        EXPECT_EQ(save(), UserTaskResult::Cancel);
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), "\"car.jw24.qvn\" is read-only.");
    }
    EXPECT_TRUE(setup->isModified());
    EXPECT_FALSE(isSaved("car.jw24.qvn", "Oil"));
}

TEST_F(SetupSavers, SaveElsewhereWhatCannotGoBack) {
    std::filesystem::create_directory(folder.path / "network");
    ASSERT_EQ(SetupSaver::instance().saveTo(task, at("network/car.jw24.qvn")), UserTaskResult::Proceed);
    letDisk(false);
    shortWork = {};
    inNextDialog([&](wxDialog& progress) {
        // A long allowance keeps further work from opening another progress dialog, which would
        // receive the handler meant for the browse dialog.
        shortWork = std::chrono::seconds(10);
        inNextDialog([&](wxDialog& window) {
            // Releases the look at the network folder that was given up, so its thread can end.
            letDisk(true);
            auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
            EXPECT_EQ(dialog.selectedPath(),
                      quor::appendPath(quor::getDocumentsPath("Setups"), "car.jw24.qvn"));
            dialog.cancel();
        });
        EXPECT_EQ(progress.GetName(), L"RunningWork");
        // Escape gives up the look at the hanging folder. The browse dialog then proposes the same
        // file name in the documents folder.
        press(WXK_ESCAPE);
    });
    EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Cancel);
}

} // namespace
