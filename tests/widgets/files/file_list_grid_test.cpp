/*
 * Runs a file list grid inside a frame with simulated mouse and keyboard input, and checks the
 * outcome in the grid, in its signals and on disk. The fixture fills a temporary folder and waits
 * until the grid has read it, so a test starts with "Folder" in row 0 and the files by name in
 * rows 1 to 3. The grid takes up changes on disk while events are handled, so a test waits with
 * runUntil before it relies on them. Signal handlers write into locals of the test, which are
 * compared afterwards.
 */
#include "widgets/files/file_list_grid.h"

#include <filesystem>

#include "framework/base/paths.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"

namespace {

namespace fs = std::filesystem;
using quor::ShellPath;
using quor::String;
using quor::StringList;

/// A list with "Folder", "a.txt" (1 KB), "b.txt" (3 KB) and "c.csv" (2 KB).
class FileListGrids : public ModalDialogTest {
  protected:
    void SetUp() override {
        settle();
        fs::create_directory(folder.path / "Folder");
        // The sizes all differ, and their order (b, c, a from large to small) isn't that of the
        // names, so a sorted list can be told from an unsorted one.
        for (const auto& [name, size] : {std::pair("a.txt", 1024), {"b.txt", 3072}, {"c.csv", 2048}})
            quor::writeFileBytes(at(name), std::string(size, 'x'));
        // An empty name makes at() give the temporary folder itself.
        grid->setFolder(ShellPath::at(at("")));
        ASSERT_TRUE(runUntil([&] { return grid->rowCount() == 4; }));
        settle();
        moveMouse(grid->viewport(), nameOf(0));
    }
    // The theme belongs to the whole application, so it is put back here, which also happens when
    // a failed ASSERT ends a test early.
    ~FileListGrids() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    String at(const char* name) const { return quor::fromSystemPath(folder.path / name); }
    // Computes the point from the current layout. After sorting or a change on disk, a row number
    // therefore means whatever file is displayed there now.
    wxPoint nameOf(int row) const {
        const wxRect cell = grid->cellClientRect(row, 0);
        return {cell.x + 40, cell.y + cell.height / 2};
    }
    StringList names() const {
        StringList all;
        for (int row = 0; row < grid->rowCount(); ++row) all.push_back(grid->cellText(row, 0));
        return all;
    }
    StringList selectedNames() const {
        StringList all;
        for (const auto& item : grid->selectedItems()) all.push_back(item.name);
        return all;
    }
    // Clicks 20 pixels beyond the right edge of column 0, which is in the header of the size
    // column.
    void sortBySize() { click(*grid->columnHeader()->window(), {int(grid->columnWidth(0)) + 20, 10}); }

    const TemporaryFolder folder;
    // The frame is the parent window and destroys the grid, so nothing here deletes it.
    qwx::FileListGrid* const grid = new qwx::FileListGrid(frame);
};

TEST_F(FileListGrids, TheRoomBelowTheFilesIsNoFile) {
    bool isOpened = false;
    grid->fileActivated.connect([&](const String&) { isOpened = true; });
    click(grid->viewport(), nameOf(1));
    ASSERT_EQ(selectedNames(), StringList({"a.txt"}));
    // 60 pixels below the middle of the last row there is no file any more. The double click must
    // clear the selection and activate nothing.
    doubleClick(grid->viewport(), nameOf(3) + wxPoint(0, 60));
    EXPECT_TRUE(selectedNames().empty());
    EXPECT_FALSE(isOpened);
}

TEST_F(FileListGrids, AllFilesAreAlsoThoseWithoutADot) {
    quor::writeFileBytes(at("notes"), "");
    // Read as a plain pattern, "*.*" would need a dot and leave out "notes". Five rows are the
    // folder, the three files and "notes".
    grid->setFilter("*.*");
    grid->refresh();
    EXPECT_TRUE(runUntil([&] { return grid->rowCount() == 5; }));
}

TEST_F(FileListGrids, OpenWhatTheUserSeesInAnyOrder) {
    std::vector<String> opened;
    grid->fileActivated.connect([&](const String& path) { opened.push_back(path); });
    grid->folderActivated.connect([&](const String& path) { opened.push_back("folder " + path); });
    sortBySize();
    // The first click on the header sorts from large to small: 3 KB, 2 KB, 1 KB, then the folder.
    ASSERT_EQ(names(), StringList({"b.txt", "c.csv", "a.txt", "Folder"}));
    // Row 1 was "a.txt" before sorting and is "c.csv" now. Opening by the unsorted position would
    // give the wrong file.
    doubleClick(grid->viewport(), nameOf(1));
    press(WXK_END);
    press(WXK_RETURN);
    EXPECT_EQ(opened, std::vector<String>({at("c.csv"), "folder " + at("Folder")}));
    // This handler replaces the whole list instead of adding to it, so a folderActivated that
    // followed would show up as a second entry.
    grid->itemActivated.connect(
        [&](const ShellPath& path) { opened = {"item " + path.getFileSystemPath()}; });
    press(WXK_RETURN);
    EXPECT_EQ(opened, std::vector<String>({"item " + at("Folder")}));
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        settle();
        keepPicture(*frame, mode == qwx::ThemeMode::Dark ? "file_list_dark" : "file_list");
    }
}

TEST_F(FileListGrids, KeepTheSelectionWhileFilesComeAndGo) {
    int changes = 0;
    grid->selectedFileChanged.connect([&](const String&) { ++changes; });
    click(grid->viewport(), nameOf(1));
    click(grid->viewport(), nameOf(3), wxMOUSE_BTN_LEFT, wxMOD_CONTROL);
    EXPECT_EQ(changes, 2);
    quor::writeFileBytes(at("Another"), "");
    fs::remove(folder.path / "b.txt");
    // Nobody calls refresh() here: the grid notices both changes itself. "Another" comes after
    // "a.txt", as case doesn't count in the order.
    ASSERT_TRUE(runUntil([&] { return names() == StringList({"Folder", "a.txt", "Another", "c.csv"}); }));
    EXPECT_EQ(selectedNames(), StringList({"a.txt", "c.csv"}));
    sortBySize();
    // By size, "c.csv" (2 KB) is above "a.txt" (1 KB), yet selectedItems() still gives "a.txt"
    // first. Neither the new files nor the sorting may count as a change of selection.
    EXPECT_EQ(selectedNames(), StringList({"a.txt", "c.csv"}));
    EXPECT_EQ(changes, 2);
}

TEST_F(FileListGrids, TellWhenTheSelectedFileGetsAnotherNameOrIsLeft) {
    std::vector<String> told;
    grid->selectedFileChanged.connect([&](const String& path) { told.push_back(path); });
    click(grid->viewport(), nameOf(1));
    press(WXK_F2);
    ASSERT_TRUE(grid->openEditor());
    typeOver("z.txt");
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return told.back() == at("z.txt"); }));
    grid->setFolder(ShellPath::at(at("Folder")));
    // Leaving the folder is told at once with an empty path, so there is no wait here, unlike
    // after the rename.
    EXPECT_EQ(told.back(), "");
    grid->setFolder(ShellPath::at(at("")));
    EXPECT_TRUE(runUntil([&] { return grid->rowCount() == 4; }));
    EXPECT_TRUE(selectedNames().empty()) << "The old selection doesn't come back";
}

TEST_F(FileListGrids, OpenTheFileUnderTheMouseThoughAnotherOneWasJustRenamed) {
    std::vector<String> opened;
    grid->fileActivated.connect([&](const String& path) { opened.push_back(path); });
    click(grid->viewport(), nameOf(1));
    press(WXK_F2);
    typeOver("z.txt");
    // The editor is still open when this double click arrives. The rename then moves "a.txt" to
    // the end as "z.txt" and "b.txt" up from row 2 to row 1, but the file that was under the mouse
    // has to open.
    doubleClick(grid->viewport(), nameOf(2));
    EXPECT_TRUE(runUntil([&] { return names() == StringList({"Folder", "b.txt", "c.csv", "z.txt"}); }));
    EXPECT_TRUE(runUntil([&] { return !opened.empty(); }));
    EXPECT_EQ(opened, std::vector<String>({at("b.txt")}));
    EXPECT_EQ(selectedNames(), StringList({"b.txt"}));
}

TEST_F(FileListGrids, RenameWithoutReplacingAnything) {
    click(grid->viewport(), nameOf(1));
    click(grid->viewport(), nameOf(1) + wxPoint(20, 0)); // too far from the last click for a double click
    ASSERT_TRUE(runUntil([&] { return grid->openEditor() != nullptr; })) << "a slow second click";
    // The editor starts with the full name selected, ending included, so type() below replaces all
    // of it.
    EXPECT_EQ(String(static_cast<qwx::TextEdit*>(grid->openEditor())->GetStringSelection()), "a.txt");
    // The list changes while the editor is open. The new name must still go to "a.txt" and not to
    // whichever file a row number happens to mean by then.
    quor::writeFileBytes(at("A new one"), "");
    type("z.txt");
    press(WXK_RETURN);
    ASSERT_TRUE(runUntil([&] { return names().back() == "z.txt"; }));
    EXPECT_EQ(selectedNames(), StringList({"z.txt"}));

    press(WXK_F2);
    type("b.txt");
    grid->endEdit(true);
    bool isTold = false;
    // The handler is set after endEdit() has returned, so the message about the taken name is
    // expected later, while runUntil handles events.
    inNextNativeDialog([&](GtkDialog*) {
        isTold = true;
        press(WXK_RETURN);
    });
    EXPECT_TRUE(runUntil([&] { return isTold; }));
    // The sizes tell the files apart: 3072 bytes are the original "b.txt" and 1024 the former
    // "a.txt", so neither has replaced the other.
    EXPECT_EQ(quor::getFileSize(at("b.txt")), 3072);
    EXPECT_EQ(quor::getFileSize(at("z.txt")), 1024);

    press(WXK_F2);
    type("y");
    press(WXK_ESCAPE);
    settle();
    EXPECT_TRUE(quor::pathExists(at("z.txt")));
    EXPECT_FALSE(grid->openEditor());
}

TEST_F(FileListGrids, KeepTheEndingOfAFileThatGetsANameAlone) {
    quor::writeFileBytes(at("race.jw24.qvn"), "");
    quor::writeFileBytes(at("Spa 1.5.txt"), "");
    ASSERT_TRUE(runUntil([&] { return grid->rowCount() == 6; }));
    // Each case has the file, the typed text and the resulting name. The order matters, since the
    // second and fourth cases rename what the case before them made. The ".0" of "Spa 2.0" doesn't
    // count as an ending, so ".jw24.qvn" is added, while "Monza.csv" has its own ending and keeps
    // it. A folder gets none.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"race.jw24.qvn", "echo", "echo.jw24.qvn"},
        {"echo.jw24.qvn", "Spa 2.0", "Spa 2.0.jw24.qvn"},
        {"Spa 1.5.txt", "Monza", "Monza.txt"},
        {"Monza.txt", "Monza.csv", "Monza.csv"},
        {"Folder", "Setups", "Setups"},
    };
    for (const auto& [file, typed, renamed] : cases) {
        SCOPED_TRACE(typed);
        grid->selectPath(at(file));
        ASSERT_TRUE(runUntil([&] { return selectedNames() == StringList({String(file)}); }));
        // Key presses go to the focused window, so the grid needs the focus before F2.
        grid->SetFocus();
        press(WXK_F2);
        typeOver(typed);
        press(WXK_RETURN);
        EXPECT_TRUE(runUntil([&] { return selectedNames() == StringList({String(renamed)}); }));
        EXPECT_TRUE(quor::pathExists(at(renamed)));
    }
    grid->clearSelection();
    press(WXK_F2);
    EXPECT_FALSE(grid->openEditor()) << "Nobody has chosen the first file";
}

TEST_F(FileListGrids, MakeAndSelectANewFolder) {
    // Set before newFolder(), because the modal dialog holds up that call until it is closed.
    inNextDialog([&](wxDialog&) {
        type("Setups");
        press(WXK_RETURN);
    });
    grid->newFolder();
    EXPECT_TRUE(runUntil([&] { return selectedNames() == StringList({"Setups"}); }));
    EXPECT_TRUE(quor::isDirectory(at("Setups")));
    grid->setFolder(ShellPath::top());
    EXPECT_FALSE(grid->canMakeFolder());
}

TEST_F(FileListGrids, MoveFilesThatAreDraggedOntoAFolder) {
    click(grid->viewport(), nameOf(1));
    click(grid->viewport(), nameOf(2), wxMOUSE_BTN_LEFT, wxMOD_CONTROL);
    // Dragging one of the selected rows takes the whole selection along, so both files end up in
    // "Folder".
    dragAndDrop(grid->viewport(), nameOf(1), grid->viewport(), nameOf(0));
    ASSERT_TRUE(runUntil([&] { return names() == StringList({"Folder", "c.csv"}); }));
    EXPECT_EQ(quor::getFileSize(at("Folder/a.txt")), 1024);
    EXPECT_EQ(quor::getFileSize(at("Folder/b.txt")), 3072);
}

} // namespace
