/*
 * Runs the file browser and its tool bar together on a small temporary folder. Clicks and keys go
 * to the list, the tree, the name box and the combo boxes, and the tests then compare the listed
 * names, the current folder and the files on the disk. The list and the tree fill and update
 * themselves with a delay, so their content is awaited and not read at once. All parts follow the
 * same current folder: a change in one must appear in the others.
 */
#include "widgets/files/file_browser_panel.h"

#include <filesystem>

#include "framework/base/paths.h"
#include "framework/models/settings_properties.h"
#include "framework/services/files.h"
#include "platform/loose_thread.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/files/file_browser_tool_bar.h"
#include "widgets/files/file_list_grid.h"
#include "widgets/files/file_tree_grid.h"
#include "widgets/grid/row_search.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/layout/sizer_chain.h"

namespace {

namespace fs = std::filesystem;
using quor::ShellPath;
using quor::String;
using quor::StringList;

/// A file browser with its tool bar. Its folder has "Folder", "a.qvn", "b.qvn" and "c.csv".
class FileBrowsers : public ModalDialogTest {
  protected:
    void SetUp() override {
        fs::create_directories(folder.path / "Folder/Inner");
        // Each file contains its own name, so it can be recognized after it was moved.
        for (const char* name : {"a.qvn", "b.qvn", "c.csv"}) quor::writeFileBytes(at(name), name);
        frame->SetSizer(
            qwx::SizerChain::vertical(0).add(toolBar, 0, wxEXPAND).add(browser, 1, wxEXPAND).build());
        toolBar->loadFavourites(at("favourites"));
        toolBar->setWildcard("All Files|*|Setups|*.qvn");
        browser->setFolder(place(""));
        settle();
        // Loading the favourites may have created this folder, which would then be another row in
        // the list.
        fs::remove_all(folder.path / "favourites");
        ASSERT_TRUE(shows({"Folder", "a.qvn", "b.qvn", "c.csv"}));
        moveMouse(list().viewport(), nameOf(0));
    }

    String at(const char* name) const { return quor::absolutePath(quor::fromSystemPath(folder.path / name)); }
    ShellPath place(const char* name) const { return ShellPath::at(at(name)); }
    qwx::FileListGrid& list() const { return *findIn<qwx::FileListGrid>(*browser); }
    // Rows count from 0 in the order of the names above, with the folder first. The position is
    // only right for the current layout, so it is computed for each click.
    wxPoint nameOf(int row) const {
        const wxRect cell = list().cellClientRect(row, 0);
        return {cell.x + 40, cell.y + cell.height / 2};
    }
    // Reads the whole list again at each attempt and expects the same names in the same order.
    bool shows(const StringList& names) {
        return runUntil([&] {
            StringList all;
            for (int row = 0; row < list().rowCount(); ++row) all.push_back(list().cellText(row, 0));
            return all == names;
        });
    }

    const TemporaryFolder folder;
    // Must be declared before the tool bar, whose constructor takes a reference to it.
    qwx::FileBrowserPanel* const browser = new qwx::FileBrowserPanel(frame);
    qwx::FileBrowserToolBar* const toolBar = new qwx::FileBrowserToolBar(frame, *browser);
};

TEST_F(FileBrowsers, FillTheNameBoxWithTheSelectedFiles) {
    click(list().viewport(), nameOf(1));
    EXPECT_EQ(browser->nameText(), "a.qvn");
    click(list().viewport(), nameOf(0));
    // Selecting a folder leaves the name of the last file in the box.
    EXPECT_EQ(browser->nameText(), "a.qvn") << "a folder is no file";
    // The folder remains selected, too. With several rows selected even a single file name is
    // quoted.
    click(list().viewport(), nameOf(2), wxMOUSE_BTN_LEFT, wxMOD_CONTROL);
    EXPECT_EQ(browser->nameText(), "\"b.qvn\"");
    click(list().viewport(), nameOf(3), wxMOUSE_BTN_LEFT, wxMOD_CONTROL);
    EXPECT_EQ(browser->nameText(), "\"b.qvn\" \"c.csv\"");
    keepPicture(*frame, "file_browser");
}

TEST_F(FileBrowsers, TellWhenAnotherFileTakesThePlaceOfTheSelectedOne) {
    click(list().viewport(), nameOf(1));
    browser->setNameText("typed");
    StringList told;
    const auto connection =
        browser->selectionChanged.connect([&](const String& path) { told.push_back(path); });
    list().refresh();
    // Written elsewhere and then renamed over the old file, so the list can't see "a.qvn" missing
    // or half written.
    quor::writeFileBytes(at("Folder/new"), "another setup");
    fs::rename(folder.path / "Folder/new", folder.path / "a.qvn");
    // Keeps the result until the slot is disconnected: a failed ASSERT returns at once, and the
    // slot would then refer to a list that is gone.
    const bool isTold = runUntil([&] { return !told.empty(); });
    connection.disconnect(); // the list may be read once more
    ASSERT_TRUE(isTold);
    EXPECT_EQ(told, StringList({at("a.qvn")}));
    // The path is the same as before, so the typed name must not be overwritten.
    EXPECT_EQ(browser->nameText(), "typed");
}

TEST_F(FileBrowsers, ShowOtherTypesOfFilesByTheKeyboard) {
    auto* const types = findIn<qwx::DataBoundComboBox<String>>(*toolBar);
    list().SetFocus();
    // The focus may be on a child of the combo box. The limit of 12 steps ends the search if it is
    // never reached.
    for (int step = 0; step < 12 && !types->HasFocus() && !types->IsDescendant(wxWindow::FindFocus()); ++step)
        press(WXK_TAB);
    // Goes from "All Files" to "Setups", which hides "c.csv" but no folder.
    press(WXK_DOWN);
    EXPECT_TRUE(shows({"Folder", "a.qvn", "b.qvn"}));
}

TEST_F(FileBrowsers, GoWhereTheUserWantsAndBack) {
    int accepted = 0;
    browser->fileAccepted.connect([&] { ++accepted; });
    doubleClick(list().viewport(), nameOf(0));
    ASSERT_TRUE(shows({"Inner"}));
    EXPECT_EQ(browser->currentFolder(), place("Folder"));
    EXPECT_EQ(findIn<qwx::FileTreeGrid>(*browser)->path(), place("Folder"));
    browser->goBack();
    ASSERT_TRUE(shows({"Folder", "a.qvn", "b.qvn", "c.csv"}));
    EXPECT_FALSE(browser->canGoBack());
    browser->goForward();
    // Going up is a new step in the history, so it discards what lay ahead, although it leads to
    // the folder that goBack() showed.
    browser->goUp();
    EXPECT_EQ(browser->currentFolder(), place(""));
    EXPECT_FALSE(browser->canGoForward());
    // Opening a folder by a double click doesn't count as accepting a file.
    EXPECT_EQ(accepted, 0);
    ASSERT_TRUE(shows({"Folder", "a.qvn", "b.qvn", "c.csv"}));
    doubleClick(list().viewport(), nameOf(1));
    EXPECT_EQ(accepted, 1);
    EXPECT_EQ(browser->nameText(), "a.qvn");
}

TEST_F(FileBrowsers, TakePatternsAsFilters) {
    int accepted = 0;
    browser->fileAccepted.connect([&] { ++accepted; });
    browser->focusName();
    type("*.csv");
    press(WXK_RETURN);
    // A pattern is no file name: it filters the list, empties the box and accepts nothing. Folders
    // stay visible.
    EXPECT_TRUE(shows({"Folder", "c.csv"}));
    EXPECT_EQ(browser->nameText(), "");
    // The part before the last slash names the folder to open, and the rest becomes the filter.
    type("Folder/*");
    press(WXK_RETURN);
    EXPECT_TRUE(shows({"Inner"}));
    EXPECT_EQ(accepted, 0);
    browser->setFolder(place(""));
    // Chooses "Setups", which replaces the typed filter and also provides the default extension.
    findIn<qwx::DataBoundComboBox<String>>(*toolBar)->setSelection(1);
    EXPECT_TRUE(shows({"Folder", "a.qvn", "b.qvn"}));
    EXPECT_EQ(browser->defaultExtension(), "qvn");
}

TEST_F(FileBrowsers, MakeMissingFoldersOrGoAsNearAsTheyCan) {
    // The answer must be prepared first, as openPath blocks while it asks. After "no" it goes to
    // the nearest folder that exists, and after "yes" it makes both missing levels.
    answerNextNativeDialog(GTK_RESPONSE_NO);
    browser->openPath(at("Folder/missing/deep"));
    EXPECT_EQ(browser->currentFolder(), place("Folder"));
    answerNextNativeDialog(GTK_RESPONSE_YES);
    browser->openPath(at("Folder/missing/deep"));
    EXPECT_EQ(browser->currentFolder(), place("Folder/missing/deep"));
}

TEST_F(FileBrowsers, MoveFilesFromTheListIntoTheTree) {
    auto& tree = *findIn<qwx::FileTreeGrid>(*browser);
    tree.setPath(place(""), true);
    // Looks for the row each time, as it can move while the tree is still being filled.
    const auto folderRow = [&] { return findRow(tree, "Folder", 0); };
    ASSERT_TRUE(runUntil([&] { return folderRow() >= 0; }));
    tree.ensureVisible(folderRow(), 0);
    settle();
    const wxRect target = tree.cellClientRect(folderRow(), 0);
    click(list().viewport(), nameOf(1) + wxPoint(60, 0)); // too far from the last click for a double click
    // The click before has selected the file, and the drag ends in the middle of the folder's row.
    dragAndDrop(list().viewport(), nameOf(1), tree.viewport(), {50, target.y + target.height / 2});
    EXPECT_TRUE(shows({"Folder", "b.qvn", "c.csv"}));
    EXPECT_EQ(quor::readFileBytes(at("Folder/a.qvn")), "a.qvn");
}

TEST_F(FileBrowsers, ShowARenamedFolderInTheTree) {
    auto& tree = *findIn<qwx::FileTreeGrid>(*browser);
    tree.setPath(place(""), true);
    ASSERT_TRUE(runUntil([&] { return findRow(tree, "Folder", 0) >= 0; }));
    click(list().viewport(), nameOf(0));
    press(WXK_F2);
    typeOver("Cars");
    press(WXK_RETURN);
    // The old name must vanish as well, or the tree would show the same folder twice.
    EXPECT_TRUE(runUntil([&] { return findRow(tree, "Cars", 0) >= 0 && findRow(tree, "Folder", 0) < 0; }));
}

TEST_F(FileBrowsers, KeepFavouritesAndTheirLayout) {
    auto& box = *findIn<qwx::ModelComboBox>(*toolBar);
    toolBar->loadFavourites(at("favourites"));
    // A second object adds the link on the disk, so the tool bar only knows it after loading
    // again.
    qwx::FavouriteLinks others;
    others.show(at("favourites"), {});
    ASSERT_TRUE(others.add(place("Folder"), "Mine"));
    toolBar->loadFavourites(at("favourites"));
    // The threads must have finished before runPosted() can handle what they have posted.
    EXPECT_TRUE(runUntil([] { return !platform::LooseThread::areAnyRunning(); }));
    runPosted();
    // No favourite leads to the current folder, so none is selected.
    EXPECT_FALSE(box.selectedIndex().isValid());
    box.setSelectedIndex({0, 0});
    EXPECT_EQ(browser->currentFolder(), place("Folder"));
    browser->goUp();
    // The selection follows the folder: it is cleared on leaving the favourite and returns below
    // without the user choosing it again.
    EXPECT_FALSE(box.selectedIndex().isValid());
    browser->setFolder(place("Folder"));
    EXPECT_EQ(box.selectedIndex().row(), 0);

    const auto setting = browser->layoutSetting("browser");
    const String stored = setting->getValue().toString();
    EXPECT_TRUE(stored.Contains(wxS("main_splitter")) && stored.Contains(wxS("230"))) << stored;
    // The first number is the width of the tree, and a new value must take effect in the open
    // window.
    setting->setValue("<v><main_splitter>300,-1</main_splitter></v>");
    settle();
    EXPECT_EQ(findIn<qwx::FileTreeGrid>(*browser)->GetSize().x, 300);
    // A stored text may be damaged, and the browser has to survive it.
    setting->setValue("no xml");
}

} // namespace
