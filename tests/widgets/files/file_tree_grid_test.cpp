/*
 * Checks a tree of folders whose selection follows the current path, whether that is set by the
 * program or by a click. The path and its signal change at once, but the rows only appear as one
 * folder after another is read while events are handled. Tests therefore check "told" directly and
 * wait for rows and selection. In between they click, refresh or change the disk, to see that an
 * unfinished way down doesn't override what came later.
 */
#include "widgets/files/file_tree_grid.h"

#include <gmock/gmock.h>

#include "support/window_test.h"
#include "widgets/files/documents_folder.h"
#include "widgets/grid/row_search.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using quor::ShellPath;
using testing::ElementsAre;

namespace {

class FileTreeGrids : public WindowTest {
  protected:
    // Makes "a" with "b" and "d" in it, "c" inside "b", and "e" beside "a".
    const DocumentsFolder documents{"a/b/c", "a/d", "e"};
    qwx::FileTreeGrid* const grid = new qwx::FileTreeGrid(frame);
    std::vector<std::string> told;

    void SetUp() override {
        settle();
        grid->pathChanged.connect(grid, [this](const ShellPath& path) {
            told.push_back(path.getDisplayPathAddressBar().toUtf8());
        });
    }

    /// Returns the rows from "Documents" to the last one above "File System".
    std::vector<std::string> rows() const {
        std::vector<std::string> texts;
        // Without a "Documents" row the result is negative and the loop doesn't start, so rows()
        // is empty and a waiting caller tries again.
        const int first = findRow(*grid, "Documents", 0);
        for (int row = first; row >= 0 && row < grid->rowCount(); ++row) {
            const std::string text = grid->cellText(row, 0).toUtf8();
            if (text == "File System") break;
            texts.push_back(text);
        }
        return texts;
    }
    std::string selected() const {
        const auto& selection = grid->selection();
        return selection.isEmpty() ? "" : grid->cellText(selection.first().row(), 0).toUtf8();
    }
    bool shows(const std::vector<std::string>& wanted) {
        return runUntil([&] { return rows() == wanted; });
    }
    void clickRow(const char* name) {
        const int row = findRow(*grid, name, 0);
        click(grid->viewport(), grid->cellClientRect(row, 0).GetTopLeft() + wxPoint(30, 5));
    }
};

TEST_F(FileTreeGrids, GoDownAsTheFoldersAreRead) {
    grid->setPath(documents.at("a/b"), false);
    EXPECT_THAT(told, ElementsAre("Documents/a/b")) << "The path is told at once";
    ASSERT_TRUE(runUntil([this] { return selected() == "b"; }));
    // With false the folder itself stays closed, so "c" is missing here. The same path with true
    // opens it.
    EXPECT_THAT(rows(), ElementsAre("Documents", "a", "b", "d", "e"));

    grid->setPath(documents.at("a/b"), true);
    EXPECT_TRUE(shows({"Documents", "a", "b", "c", "d", "e"}));
    grid->goUp();
    EXPECT_EQ(selected(), "a");
    grid->setPath(ShellPath::top(), false);
    EXPECT_EQ(selected(), "Computer");
    // The two calls for "a/b", goUp() and the top. Setting the same path again is told too, unlike
    // a click on the current folder.
    EXPECT_EQ(told.size(), 4u);
}

TEST_F(FileTreeGrids, FollowTheUserWhileOnTheirWay) {
    grid->setPath(documents.at("a"), false);
    ASSERT_TRUE(runUntil([this] { return selected() == "a"; }));
    grid->setPath(documents.at("a/b/c"), false);
    // The click comes before the way down to "c" is finished. It must end that way, or the refresh
    // below would carry the selection on to "c".
    clickRow("Documents");
    EXPECT_THAT(told, ElementsAre("Documents/a", "Documents/a/b/c", "Documents"));
    grid->refresh();
    runPosted();
    EXPECT_EQ(selected(), "Documents");
    clickRow("Documents");
    EXPECT_EQ(told.size(), 3u) << "It is the current folder already";
}

TEST_F(FileTreeGrids, EndTheirWayAtTheNearestFolderThatTheyShow) {
    std::filesystem::create_directories(documents.path / ".hidden/f");
    // "a/x/y" doesn't exist, and ".hidden/f" exists but the tree doesn't show it. The selection
    // stops at "a" and "Documents", while path() keeps the full path that was asked for.
    for (const char* missing : {"a/x/y", ".hidden/f"}) {
        grid->setPath(documents.at(missing), true);
        const std::string nearest = missing[0] == '.' ? "Documents" : "a";
        ASSERT_TRUE(runUntil([&] { return selected() == nearest; }));
        runPosted();
        EXPECT_EQ(grid->path(), documents.at(missing));
        clickRow(nearest.c_str());
        EXPECT_EQ(grid->path(), documents.at(nearest == "a" ? "a" : ""))
            << "A click on the selected row counts";
        // After this choice, refreshing must not take up the way to the missing folder again.
        clickRow("e");
        grid->refresh();
        runPosted();
        EXPECT_EQ(selected(), "e");
    }
}

TEST_F(FileTreeGrids, FollowTheDisk) {
    grid->setPath(documents.at("a/d"), false);
    ASSERT_TRUE(runUntil([this] { return selected() == "d"; }));
    std::filesystem::remove_all(documents.path / "a/b");
    std::filesystem::create_directories(documents.path / "a/c/new");
    grid->refresh();
    EXPECT_TRUE(shows({"Documents", "a", "c", "d", "e"}));
    EXPECT_EQ(selected(), "d") << "The folder stays selected";
    // Made after the last refresh, so setPath() has to find a folder that the tree hasn't listed
    // yet.
    std::filesystem::create_directories(documents.path / "a/d/newer");
    grid->setPath(documents.at("a/d/newer"), false);
    EXPECT_TRUE(runUntil([this] { return selected() == "newer"; }));
    std::filesystem::remove_all(documents.path / "a");
    grid->refresh();
    EXPECT_TRUE(shows({"Documents", "e"}));
    // With the whole branch gone, the selection falls back to the nearest folder that is left. The
    // signal stays silent, so "told" has just the two paths set above.
    EXPECT_EQ(selected(), "Documents");
    EXPECT_THAT(told, ElementsAre("Documents/a/d", "Documents/a/d/newer"));
}

TEST_F(FileTreeGrids, ScrollToTheEndOfLongNames) {
    grid->setPath(documents.at("e"), false);
    ASSERT_TRUE(runUntil([this] { return selected() == "e"; }));
    // While all names are short, the column fills the visible width exactly.
    EXPECT_EQ(grid->columnWidth(0), grid->dataAreaRect().width);
    std::filesystem::create_directory(documents.path / std::string(200, 'W'));
    grid->refresh();
    // "a" is closed, so the rows are "Documents", "a", "e" and the new folder.
    ASSERT_TRUE(runUntil([this] { return rows().size() == 4; }));
    // The column must be wider than the text alone, as the name doesn't start at its left edge.
    EXPECT_GT(grid->columnWidth(0), grid->GetTextExtent(wxString('W', 200)).x + 72);
}

} // namespace
