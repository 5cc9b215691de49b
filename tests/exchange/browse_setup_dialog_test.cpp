/*
 * Plays a user at work in the setup browser and checks what the dialog then reports. Tests put
 * files below a temporary folder, build a BrowseSetupDialog on it and hand the user's actions to
 * inNextDialog before calling ShowModal, which blocks until the dialog closes. The actions
 * therefore have to end by accepting or cancelling, or the test would hang in the modal loop. The
 * file list fills while events run, so actions wait with runUntil for the expected number of rows
 * before they click. Paths and notes are read from the dialog object, which outlives its modal
 * loop.
 */
#include "exchange/browse_setup_dialog.h"

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "screens/library/library_setup.h"
#include "screens/library/screen_library_panel.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/panels/current_setup.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/files/file_browser_panel.h"
#include "widgets/files/file_list_grid.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/windows/panel.h"

/// Counts the main thread's calls of `stat` for files in "setups". Defined in setup_saver_test.cpp.
extern int looksOfMainThread;

namespace {

using quor::String;

// Gives each test its own folder tree and points the user data folder into it, so that neither the
// real profile nor another test's files can change a result.
class BrowseSetupDialogs : public ModalDialogTest {
  protected:
    BrowseSetupDialogs() {
        quor::overrideKnownFolder(quor::ProgramFolder::UserData, at("data"));
        quor::createDirectories(at("setups/2026"));
    }
    // The body of a destructor runs before members are destroyed, so the override is replaced
    // while the folder it points to still exists.
    ~BrowseSetupDialogs() override { quor::overrideKnownFolder(quor::ProgramFolder::UserData, {}); }

    // Turns a name below the temporary folder into a String, the form in which the dialog takes
    // and returns its paths.
    String at(const char* name) const { return quor::fromSystemPath(folder.path / name); }

    /// Selects a row of the list: 0 is the folder "2026", 1 is a file.
    void selectFile(const BrowseSetupDialog& dialog, int row) {
        auto& list = *findIn<qwx::FileListGrid>(dialog);
        // Waits for exactly two rows, so a caller must have put one file beside the folder "2026".
        // A failed ASSERT leaves this helper but not the test that called it.
        ASSERT_TRUE(runUntil([&] { return list.rowCount() == 2; }));
        settle();
        // The offset moves the click from the cell's corner to its inside, near the start of the
        // name.
        click(list.viewport(), list.cellClientRect(row, 0).GetPosition() + wxPoint(30, 8));
    }

    const TemporaryFolder folder;
};

// Return has two meanings here: with a folder's name typed it opens the folder and leaves the
// dialog running, and with a file selected it accepts the dialog.
TEST_F(BrowseSetupDialogs, OpenFoldersUntilAFileIsChosen) {
    const auto setup = Setup::createNew(1);
    setNotes(*setup, "Wet tyres");
    setup->saveAs(at("setups/2026/spa.jw24.qvn"));
    BrowseSetupDialog dialog(frame, "Open Setup", BrowseSetupMode::OpenSetup, at("setups"));
    inNextDialog([&](wxDialog&) {
        type("2026");
        press(WXK_RETURN);
        // The list may still show the old folder after the key press, so the test waits for the
        // new folder first and for its single row second.
        ASSERT_TRUE(runUntil([&] { return dialog.currentFolder() == at("setups/2026"); }));
        auto& list = *findIn<qwx::FileListGrid>(dialog);
        ASSERT_TRUE(runUntil([&] { return list.rowCount() == 1; }));
        settle();
        const wxRect file = list.cellClientRect(0, 0);
        click(list.viewport(), file.GetPosition() + file.GetSize() / 2);
        EXPECT_EQ(dialog.notes(), "Wet tyres");
        keepPicture(dialog, "browse_setup_dialog");
        press(WXK_RETURN);
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_EQ(dialog.selectedPath(), at("setups/2026/spa.jw24.qvn"));
}

// A typed name is completed only if exactly one setup file fits. "Spa 1" fits none, as "Spa
// 1.jw24.txt" has another ending and "Spa 1.5.jw24.qvn" another name, while "wet" fits both the
// jw24 and the jw25 file.
TEST_F(BrowseSetupDialogs, OpenAFileWhoseEndingIsNotTyped) {
    for (const char* const name :
         {"Spa 1.5.jw24.qvn", "Spa 1.5.old.jw24.qvn", "Spa 1.jw24.txt", "wet.jw24.qvn", "wet.jw25.qvn"})
        quor::writeFileBytes(at("setups/2026/") + name, "");
    BrowseSetupDialog dialog(frame, "Open Setup", BrowseSetupMode::OpenSetup, at("setups"));
    inNextDialog([&](wxDialog&) {
        // Keeps messages from opening boxes of their own, which would wait for an answer, and
        // remembers the last one for the comparison.
        const quor::MessageSuppression quiet;
        for (const auto& [typed, message] :
             {std::pair("2026/Spa 1", "Selected file does not exist."),
              {"2026/wet", "There are several files \"wet\". Choose one of them."}}) {
            findIn<qwx::FileBrowserPanel>(dialog)->setNameText(typed);
            press(WXK_RETURN);
            EXPECT_EQ(quor::MessageSuppression::lastMessage(), message);
        }
        // The ".5" belongs to the name and must not be taken for an ending. "Spa 1.5.old.jw24.qvn"
        // doesn't count as a second match, so this text is accepted.
        findIn<qwx::FileBrowserPanel>(dialog)->setNameText("2026/Spa 1.5");
        press(WXK_RETURN);
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_EQ(dialog.selectedPath(), at("setups/2026/Spa 1.5.jw24.qvn"));
    // The folder in the typed text counts, not the one in which the dialog was opened.
    EXPECT_EQ(dialog.selectedFolder(), at("setups/2026"));
}

TEST_F(BrowseSetupDialogs, OpenNoneOfSeveralFiles) {
    for (const char* const name : {"a", "b"})
        quor::writeFileBytes(at("setups/2026/") + name + ".jw24.qvn", "");
    BrowseSetupDialog dialog(frame, "Open Setup", BrowseSetupMode::OpenSetup, at("setups/2026"));
    inNextDialog([&](wxDialog&) {
        auto& list = *findIn<qwx::FileListGrid>(dialog);
        ASSERT_TRUE(runUntil([&] { return list.rowCount() == 2; }));
        list.SetFocus();
        // Selects both files, as the list needs the focus to get the key. Return must then refuse
        // instead of picking one of them.
        press('A', wxMOD_CONTROL);
        const quor::MessageSuppression quiet;
        press(WXK_RETURN);
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), "Select a single file.");
        // The refused Return has left the dialog open, so it has to be closed here for ShowModal
        // to return.
        dialog.cancel();
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
}

// A setup whose file vanishes while the dialog is open becomes modified, which tells the user that
// its contents are no longer on the disk.
TEST_F(BrowseSetupDialogs, KeepTheOpenSetupWhoseFileIsDeleted) {
    const auto setup = Setup::createNew(1);
    setup->saveAs(at("setups/spa.jw24.qvn"));
    CurrentSetup::instance().set(setup);
    // The pass without a deletion comes first. It shows that browsing alone doesn't mark the
    // setup, so the mark in the second pass comes from the deletion.
    for (const bool deletes : {false, true}) {
        BrowseSetupDialog dialog(frame, "Open Setup", BrowseSetupMode::OpenSetup, at("setups"));
        inNextDialog([&](wxDialog&) {
            if (deletes) quor::deleteFile(at("setups/spa.jw24.qvn"));
            dialog.cancel();
        });
        dialog.ShowModal();
        EXPECT_EQ(setup->isModified(), deletes);
    }
    setup->save();
    EXPECT_TRUE(quor::pathExists(at("setups/spa.jw24.qvn")));
    EXPECT_FALSE(setup->isModified());
    // The current setup is shared by the whole process, so it is cleared for the tests that
    // follow.
    CurrentSetup::instance().set(nullptr);
}

// The path "setups/wet" names no existing folder or file, so "wet" is taken as the new file's name
// and gets the ending of the export mode.
TEST_F(BrowseSetupDialogs, CompleteTheNameOfANewFile) {
    BrowseSetupDialog dialog(frame, "Save", BrowseSetupMode::ExportScreenPackage, at("setups/wet"), 1);
    dialog.setNotes("For the rain");
    inNextDialog([&](wxDialog&) { press(WXK_RETURN); });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_EQ(dialog.selectedPath(), at("setups/wet.qvnscreen"));
    EXPECT_EQ(dialog.notes(), "For the rain");
}

// Return in the notes starts a new line and must not press the default button. The result
// wxID_CANCEL proves that the dialog was still open when it was cancelled.
TEST_F(BrowseSetupDialogs, TakeNotesOfSeveralLines) {
    BrowseSetupDialog dialog(frame, "Save", BrowseSetupMode::SaveSetup, at("setups/wet.jw24.qvn"), 1);
    inNextDialog([&](wxDialog&) {
        findIn<qwx::RichTextEdit>(dialog)->SetFocus();
        type("a");
        press(WXK_RETURN);
        type("b");
        dialog.cancel();
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
    EXPECT_EQ(dialog.notes(), "a\nb");
}

// The path is completed in the constructor, so no modal loop is needed. The old ending is replaced
// rather than extended: "old.qvn" becomes "old.jw24.qvn".
TEST_F(BrowseSetupDialogs, SaveBesideAFileOfAnOlderEnding) {
    quor::writeFileBytes(at("setups/old.qvn"), "");
    BrowseSetupDialog dialog(frame, "Save", BrowseSetupMode::SaveSetup, at("setups/old.qvn"), 1);
    EXPECT_EQ(dialog.selectedPath(), at("setups/old.jw24.qvn"));
}

TEST_F(BrowseSetupDialogs, ForgetASelectedFileInOtherFolders) {
    quor::writeFileBytes(at("setups/a.jw24.qvn"), "");
    for (const auto mode : {BrowseSetupMode::OpenSetup, BrowseSetupMode::SaveSetup}) {
        BrowseSetupDialog dialog(frame, "Setup", mode, at("setups"), 1);
        inNextDialog([&](wxDialog&) {
            selectFile(dialog, 1);
            EXPECT_EQ(dialog.selectedPath(), at("setups/a.jw24.qvn"));
            dialog.setPath(at("setups/2026"));
            const bool isToSave = mode == BrowseSetupMode::SaveSetup;
            // For saving, the name is what the user wants to write and goes along to the new
            // folder. For opening it would name a file that isn't there, so it is dropped.
            EXPECT_EQ(quor::fileName(dialog.selectedPath()), isToSave ? "a.jw24.qvn" : "");
            dialog.cancel();
        });
        dialog.ShowModal();
    }
}

// Pressing Open while a name is still being edited has to finish the renaming first. Otherwise the
// dialog would return "a.jw24.qvn", a path that no longer exists once the new name is applied.
TEST_F(BrowseSetupDialogs, OpenAFileUnderTheNameThatIsBeingTyped) {
    quor::writeFileBytes(at("setups/a.jw24.qvn"), "");
    BrowseSetupDialog dialog(frame, "Open Setup", BrowseSetupMode::OpenSetup, at("setups"));
    inNextDialog([&](wxDialog&) {
        selectFile(dialog, 1);
        press(WXK_F2);
        typeOver("b.jw24.qvn");
        auto& open = dynamic_cast<qwx::Button&>(*dialog.FindWindow(wxID_OK));
        open.SetFocus(); // as a click does
        open.press();
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_EQ(dialog.selectedPath(), at("setups/b.jw24.qvn"));
    EXPECT_TRUE(quor::pathExists(dialog.selectedPath()));
}

using SetupPreviews = BrowseSetupDialogs;

TEST_F(SetupPreviews, ShowTheUsedScreensOfTheSelectedFile) {
    qwx::registerThemeColours();
    LibrarySetup car;
    // Puts something on screen 2 alone, so the first cell of the preview must read "Screen 2" and
    // not "Screen 1".
    car.addBar(2);
    setNotes(*car.setup, "Wet tyres");
    car.setup->saveCopy(at("setups/spa.jw24.qvn"));
    const qwx::CacheContext cache(at("cache"));
    // A dialog for saving has no preview at all. The temporary dialog lives until the end of this
    // statement, long enough for the search.
    EXPECT_FALSE(findIn<ScreenLibraryPanel>(
        BrowseSetupDialog(frame, "Save", BrowseSetupMode::SaveSetup, at("setups"))));

    BrowseSetupDialog dialog(frame, "Open Setup", BrowseSetupMode::OpenSetup, at("setups"));
    inNextDialog([&](wxDialog&) {
        auto& list = *findIn<qwx::FileListGrid>(dialog);
        const ScreenLibraryPanel& preview = *findIn<ScreenLibraryPanel>(dialog);
        ASSERT_TRUE(runUntil([&] { return list.rowCount() == 2; }));
        settle();
        // Reset after the list has settled, so that the counter holds just the looks which the
        // click below causes.
        looksOfMainThread = 0;
        click(list.viewport(), list.cellClientRect(1, 0).GetPosition() + wxPoint(30, 8));
        EXPECT_TRUE(runUntil([&] { return preview.grid().cellText(0, 0) == "Screen 2" && !cache.isBusy(); }));
        EXPECT_TRUE(runUntil([&] { return dialog.notes() == "Wet tyres"; }));
        EXPECT_EQ(looksOfMainThread, 0) << "the disk may be slow";
        // Thumbnails are polled because the first request may come back without a picture while it
        // is still being drawn.
        EXPECT_TRUE(runUntil([&] { return preview.source().getItem(1)->getThumbnail({200, 120}).IsOk(); }));
        keepPicture(dialog, "browse_setup_preview");
        // Selecting the folder must empty the preview and the notes at once, so these checks don't
        // wait.
        click(list.viewport(), list.cellClientRect(0, 0).GetPosition() + wxPoint(30, 8));
        EXPECT_EQ(preview.grid().rowCount(), 0);
        EXPECT_EQ(dialog.notes(), "");
        dialog.cancel();
    });
    dialog.ShowModal();
}

} // namespace
