/*
 * Checks how the contents of a folder are listed, sorted out by filter and kind, and turned into
 * column texts. Calls to listFiles() hand back their items directly, whereas FileListModel fills
 * its rows while events are handled, so tests of the model wait with runUntil after each change of
 * folder or kind. Both work on the same small temporary folder, whose four visible entries are the
 * row count that most waits look for.
 */
#include "widgets/files/file_list_model.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <memory>

#include "framework/base/paths.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"

namespace {

namespace fs = std::filesystem;
using quor::ShellPath;
using quor::String;
using quor::StringList;
using qwx::FileListColumn;
using qwx::FileListKind;

class FileListModels : public WindowTest {
  protected:
    FileListModels() {
        fs::create_directories(folder.path / "Brakes");
        // The sizes cover a fraction of a KB (1536 bytes), a number that needs a thousands
        // separator (1048576 bytes are 1024 KB) and an empty file.
        write("a.txt", 1536);
        write("b.csv", 1048576);
        write("c.txt", 0);
        // Names with a leading dot are not listed, so this file must not appear in the expected
        // names and counts.
        write(".hidden", 1);
    }
    void write(const char* name, size_t size) const {
        quor::writeFileBytes(quor::fromSystemPath(folder.path / name), std::string(size, 'x'));
    }
    StringList names(const String& filter = {}, FileListKind kind = FileListKind::FoldersAndFiles) const {
        StringList all;
        for (const auto& item : qwx::listFiles({place(), filter, kind})) all.push_back(item.name);
        return all;
    }
    ShellPath place() const { return ShellPath::at(quor::fromSystemPath(folder.path)); }
    StringList column(const qwx::FileListModel& model, int column) const {
        StringList texts;
        for (int row = 0; row < model.rowCount(); ++row) texts.push_back(model.getText({row, column}));
        return texts;
    }

    const TemporaryFolder folder;
};

TEST_F(FileListModels, ListFoldersFirstAndFilesThatMatch) {
    EXPECT_EQ(names(), StringList({"Brakes", "a.txt", "b.csv", "c.txt"}));
    // Patterns are separated by semicolons and ignore case, so "*.CSV" finds "b.csv". Folders pass
    // whatever the filter says.
    EXPECT_EQ(names("*.CSV;*.dbc"), StringList({"Brakes", "b.csv"}));
    EXPECT_EQ(names({}, FileListKind::Files), StringList({"a.txt", "b.csv", "c.txt"}));
    EXPECT_EQ(names("*.txt", FileListKind::Folders), StringList({"Brakes"}));
}

/// Compares the names with those that another program finds.
TEST_F(FileListModels, ListEveryNameThatTheSystemAllows) {
    // These names are hard for different reasons: "caf\xe9" is not valid UTF-8, "c:" and
    // "\\\\server" look like places on Windows, "-rf" looks like an option and "*" like a pattern.
    for (const char* name : {" two  blanks ", "\"quoted\" 'names'", "line\nbreak", "caf\xe9",
                             "c:", "\\\\server", "\xf0\x9f\x8f\x8e", "-rf", "*"})
        write(name, 1);
    // The target of this link doesn't exist, but the link is a name in the folder and has to be
    // listed.
    fs::create_symlink("nowhere", folder.path / "link");
    std::vector<std::string> found;
    // With -print0 a zero byte ends each path, as a name may itself contain a line break. Hidden
    // names are left out to match listFiles().
    const std::string command =
        "find '" + folder.path.string() + "' -mindepth 1 -maxdepth 1 ! -name '.*' -print0";
    const std::unique_ptr<FILE, int (*)(FILE*)> output(popen(command.c_str(), "r"), pclose);
    std::string bytes;
    for (int byte = fgetc(output.get()); byte != EOF; byte = fgetc(output.get())) bytes.push_back(char(byte));
    // Each step skips the path just added and its zero byte. The body runs before the step, so
    // found.back() exists by then.
    for (size_t start = 0; start < bytes.size(); start += found.back().size() + 1)
        found.emplace_back(bytes.c_str() + start);
    std::vector<std::string> listed;
    for (const auto& item : qwx::listFiles({place()})) {
        listed.push_back(quor::toSystemPath(item.path));
        EXPECT_EQ(quor::fileName(item.path), item.name);
    }
    // The order in which find prints is not defined, so both lists are sorted before they are
    // compared.
    std::ranges::sort(found);
    std::ranges::sort(listed);
    EXPECT_EQ(listed, found);
}

TEST_F(FileListModels, TellWhatColumnsShowAndSortBy) {
    qwx::FileListModel model;
    model.setColumns(
        {FileListColumn::Name, FileListColumn::Size, FileListColumn::Type, FileListColumn::Modified});
    model.setFolder(place());
    ASSERT_TRUE(runUntil([&] { return model.rowCount() == 4; }));
    // The "C" locale has no thousands separator; for others a point is expected. 1048576 bytes
    // then read "1.024 KB", and 1536 bytes are cut to "1 KB".
    const String separator = std::string(setlocale(LC_ALL, nullptr)) == "C" ? "" : ".";
    EXPECT_EQ(column(model, 1), StringList({"", "1 KB", "1" + separator + "024 KB", "0 KB"}));
    EXPECT_EQ(model.getText({1, 3}),
              quor::fileTimeText(quor::getFileModifiedTime(quor::fromSystemPath(folder.path / "a.txt"))));
    EXPECT_EQ(model.getHeaderText(3), "Date Modified");
    // Column 4 is one past the last. It gives an empty text and no kind instead of failing.
    EXPECT_EQ(model.getHeaderText(4), "");
    EXPECT_EQ(model.columnKind(4), std::nullopt);
    EXPECT_EQ(model.getText({1, 2}), model.getText({3, 2}));
    EXPECT_NE(model.getText({0, 2}), model.getText({1, 2}));
    EXPECT_LT(model.compare({3, 1}, {1, 1}), 0) << "1536 bytes are more than none";
    EXPECT_LT(model.compare({1, 1}, {2, 1}), 0) << "sizes are numbers";
    // Paths that aren't listed are skipped, and the rows keep the order of the given paths: 2
    // before 0.
    EXPECT_EQ(model.selectionOfPaths({model.itemAt(2)->path, "/gone", model.itemAt(0)->path}).rowsInOrder(),
              std::vector({2, 0}));
}

TEST_F(FileListModels, ListNamesBeforeASlowDiskTellsMore) {
    // Without any patience only the names and whether they are folders are known at first; the
    // other details are not asked for yet.
    constexpr std::chrono::milliseconds none{0};
    for (const auto& item : qwx::listFiles({.folder = place(), .patience = none})) {
        EXPECT_FALSE(item.isAsked);
        EXPECT_EQ(item.info.isDirectory, item.name == "Brakes");
    }
    qwx::FileListModel model(none);
    model.setColumns({FileListColumn::Name, FileListColumn::Modified});
    std::vector<StringList> lists;
    model.changed.connect([&] { lists.push_back(column(model, 1)); });
    // The model asks this for the rows in view, so that it can read their details first.
    model.shownRows = [] { return std::vector{2, 3}; }; // the user has scrolled down
    model.setFolder(place());
    ASSERT_TRUE(runUntil(
        [&] { return model.rowCount() == 4 && std::ranges::count(column(model, 1), String()) == 0; }));
    std::vector<int> order;
    // Goes through the lists seen at each change and notes a row when its date first appears. Rows
    // 2 and 3 are in view and come first, then 0 and 1.
    for (const StringList& list : lists)
        for (int row = 0; row < int(list.size()); ++row)
            if (!list[row].empty() && std::ranges::count(order, row) == 0) order.push_back(row);
    EXPECT_EQ(order, std::vector({2, 3, 0, 1}));

    model.refresh();
    ASSERT_TRUE(runUntil([&] { return !model.isReading(); }));
    EXPECT_EQ(std::ranges::count(column(model, 1), String()), 0)
        << "known dates stay until they are read again";
}

TEST_F(FileListModels, FollowTheFolderAndForgetTheLastOne) {
    qwx::FileListModel model;
    model.setFolder(place());
    ASSERT_TRUE(runUntil([&] { return model.rowCount() == 4; }));
    model.setListingKind(FileListKind::Folders);
    EXPECT_TRUE(runUntil([&] { return model.rowCount() == 1; }));
    model.setListingKind(FileListKind::FoldersAndFiles);
    EXPECT_TRUE(runUntil([&] { return model.rowCount() == 4; }));
    write("new", 1);
    EXPECT_TRUE(runUntil([&] { return model.rowCount() == 5; }));
    // Moving the file into "Brakes" takes it out of this list and makes it the only entry of the
    // next folder.
    fs::rename(folder.path / "new", folder.path / "Brakes/new");
    EXPECT_TRUE(runUntil([&] { return model.rowCount() == 4; }));
    model.setFolder(ShellPath::at(quor::fromSystemPath(folder.path / "Brakes")));
    // The rows of the last folder go at once, before the new one is read, so they never pass for
    // contents of the new folder.
    EXPECT_EQ(model.rowCount(), 0) << "until it is read";
    EXPECT_TRUE(runUntil([&] { return column(model, 0) == StringList({"new"}); }));
    model.setFolder(ShellPath::at(quor::fromSystemPath(folder.path / "missing")));
    EXPECT_TRUE(runUntil([&] { return model.rowCount() == 0; }));
    model.setFolder(ShellPath::top());
    EXPECT_TRUE(runUntil([&] { return model.rowCount() == int(ShellPath::places().size()); }));
}

} // namespace
