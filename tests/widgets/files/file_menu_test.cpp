/*
 * Checks the menus for files and for a folder mostly without opening them: the tests read which
 * items are enabled, and choose one by sending the menu the event that a click would cause. What
 * the choice did is then checked on disk, in a temporary folder with two files and the folder
 * "target". Cutting, copying and pasting go over the clipboard, so one menu's choice changes what
 * another one offers.
 */
#include "widgets/files/file_menu.h"

#include <fstream>

#include <gmock/gmock.h>

#include "framework/base/paths.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/files/file_transfer.h"

using quor::ShellPath;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

class FileMenus : public ModalDialogTest {
  protected:
    FileMenus() {
        std::filesystem::create_directory(folder.path / "target");
        // The byte \xFF never occurs in valid UTF-8. A path that loses it on its way through a
        // menu, the clipboard or a shortcut no longer finds its file.
        for (const char* name : {"a \xFF", "b"}) std::ofstream(folder.path / name) << name;
    }

    quor::String at(const char* name) const { return quor::fromSystemPath(folder.path / name); }
    // The order of directory_iterator is not defined, so compare several names with
    // UnorderedElementsAre.
    std::vector<std::string> namesIn(const char* name) const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder.path / name))
            names.push_back(entry.path().filename());
        return names;
    }

    static std::vector<std::string> enabledItems(const wxMenu& menu) {
        std::vector<std::string> labels;
        for (const auto* item : menu.GetMenuItems())
            if (!item->IsSeparator() && item->IsEnabled())
                labels.push_back(item->GetItemLabel().utf8_string());
        return labels;
    }
    // Looks up the item's id by its label and runs its handler before returning, so the effects
    // can be checked right after.
    static void choose(wxMenu& menu, const quor::String& label) {
        wxCommandEvent event(wxEVT_MENU, menu.FindItem(label));
        menu.ProcessEvent(event);
    }

    const TemporaryFolder folder;
    bool isRenamed = false;
    const std::function<void()> rename = [this] { isRenamed = true; };
};

TEST_F(FileMenus, OfferToRenameASingleItem) {
    qwx::FilesMenu one(*frame, {at("b")}, rename);
    EXPECT_THAT(enabledItems(one), ElementsAre("Open", "Cut", "Copy", "Rename", "Delete", "Properties"));
    choose(one, "Rename");
    EXPECT_TRUE(isRenamed);
    // "Rename" needs both a single path and a callback. Two paths, or one path without a callback,
    // leave it out.
    EXPECT_THAT(enabledItems(qwx::FilesMenu(*frame, {at("b"), at("target")}, rename)),
                ElementsAre("Open", "Cut", "Copy", "Delete", "Properties"));
    EXPECT_THAT(enabledItems(qwx::FilesMenu(*frame, {at("b")})),
                ElementsAre("Open", "Cut", "Copy", "Delete", "Properties"));
}

TEST_F(FileMenus, PasteWhatWasCutOrCopied) {
    const ShellPath target = ShellPath::at(at("target"));
    EXPECT_THAT(enabledItems(qwx::FolderMenu(*frame, target)), ElementsAre("New Folder", "Properties"));
    qwx::FilesMenu files(*frame, {at("a \xFF"), at("b")});
    choose(files, "Copy");
    ASSERT_TRUE(runUntil(qwx::canPasteFiles));
    // There are files to paste now, but the top is no folder on disk, so not a single item is
    // enabled.
    EXPECT_THAT(enabledItems(qwx::FolderMenu(*frame, ShellPath::top())), ElementsAre());
    qwx::FolderMenu menu(*frame, target);
    choose(menu, "Paste Shortcut");
    // The second shortcut gets a number, "b (1).desktop", and doesn't replace the first.
    choose(menu, "Paste Shortcut");
    EXPECT_THAT(namesIn("target"),
                UnorderedElementsAre("a \xFF.desktop", "a \xFF (1).desktop", "b.desktop", "b (1).desktop"));
    EXPECT_EQ(quor::resolveShortcut(at("target/a \xFF (1).desktop")), at("a \xFF"));
    choose(files, "Cut");
    choose(menu, "Paste");
    EXPECT_THAT(namesIn(""), ElementsAre("target"));
    // Four shortcuts and the two files that were moved here.
    EXPECT_EQ(namesIn("target").size(), 6u);
}

TEST_F(FileMenus, DeleteIntoTheWastebasket) {
    qwx::FilesMenu menu(*frame, {at("a \xFF"), at("target")});
    choose(menu, "Delete");
    EXPECT_THAT(namesIn(""), ElementsAre("b"));
    // The wastebasket of the user lies below XDG_DATA_HOME, and deleted items keep their names in
    // its "files" folder.
    EXPECT_TRUE(std::filesystem::is_directory(std::string(getenv("XDG_DATA_HOME")) + "/Trash/files/target"));
}

TEST_F(FileMenus, MakeFolders) {
    qwx::FolderMenu menu(*frame, ShellPath::at(at("target")));
    inNextDialog([&](wxDialog&) {
        type("new");
        press(WXK_RETURN);
    });
    choose(menu, "New Folder");
    EXPECT_THAT(namesIn("target"), ElementsAre("new"));
}

TEST_F(FileMenus, AreShownAtAPosition) {
    qwx::FilesMenu menu(*frame, {at("b")}, rename);
    // The keys have to be queued before show(), which returns only when the menu is closed. Four
    // steps down go over "Open", "Cut" and "Copy" to "Rename".
    frame->CallAfter([&] {
        for (const int key : {WXK_DOWN, WXK_DOWN, WXK_DOWN, WXK_DOWN, WXK_RETURN}) press(key);
    });
    EXPECT_FALSE(menu.show(frame->ClientToScreen(wxPoint(20, 20))));
    EXPECT_TRUE(isRenamed);
}

} // namespace
