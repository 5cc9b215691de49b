/*
 * Copies and moves files and folders with transferFile() inside a temporary folder and checks both
 * sides afterwards. The first fixture builds a small tree, and the tests on it cover replacing,
 * links and a folder moved into itself. The second fixture adds a folder on another file system,
 * where a plain rename can't work and a move has to copy and then delete. Its tests check that
 * attributes survive and that a failure half way leaves neither losses nor duplicates.
 */
#include "framework/services/desktop_files.h"

#include <sys/stat.h>

#include <algorithm>
#include <filesystem>
#include <utility>
#include <vector>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/temporary_folder.h"

using namespace quor;
namespace fs = std::filesystem;

namespace {

class DesktopFiles : public testing::Test {
  protected:
    DesktopFiles() {
        for (const char* name : {"from/inner", "to"}) createDirectories(at(name));
        // Each file contains its own original path, so its content tells where it came from after
        // a transfer.
        for (const char* name : {"from/a", "from/b", "from/inner/c"}) writeFileBytes(at(name), name);
    }

    String at(const char* name) const { return fromSystemPath(folder.path / name); }

    const TemporaryFolder folder;
};

} // namespace

TEST_F(DesktopFiles, MoveAndCopyWithTheirContent) {
    // The copy comes first because the move below takes "inner" out of the source.
    transferFile(FileTransfer::Copy, at("from"), at("copy"));
    EXPECT_EQ(readFileBytes(at("copy/inner/c")), "from/inner/c");
    EXPECT_TRUE(pathExists(at("from/inner/c")));
    transferFile(FileTransfer::Move, at("from/inner"), at("to/renamed"));
    EXPECT_EQ(readFileBytes(at("to/renamed/c")), "from/inner/c");
    EXPECT_FALSE(pathExists(at("from/inner")));
}

// A refused transfer must leave both files as they were, for a move as much as for a copy. A
// folder can't go into its own subfolder, since the target would be part of what is being
// transferred.
TEST_F(DesktopFiles, ReplaceOthersOnlyWhenAskedTo) {
    writeFileBytes(at("to/b"), "older");
    for (const FileTransfer kind : {FileTransfer::Copy, FileTransfer::Move}) {
        EXPECT_THROW(transferFile(kind, at("from/b"), at("to/b")), SystemException);
        EXPECT_EQ(readFileBytes(at("to/b")), "older");
        EXPECT_EQ(readFileBytes(at("from/b")), "from/b");
        EXPECT_THROW(transferFile(kind, at("from"), at("from/inner/new")), Exception) << "into itself";
    }
    transferFile(FileTransfer::Move, at("from/b"), at("to/b"), {.replaces = true});
    EXPECT_EQ(readFileBytes(at("to/b")), "from/b");
}

TEST_F(DesktopFiles, ALinkNeverReplacesWhatItLeadsTo) {
    // Both paths now lead to the same file. Replacing "from/b" by way of the link would destroy
    // the only content there is, so even replaces = true must not allow it.
    fs::create_symlink(folder.path / "from/b", folder.path / "to/b");
    for (const FileTransfer kind : {FileTransfer::Copy, FileTransfer::Move}) {
        EXPECT_THROW(transferFile(kind, at("to/b"), at("from/b"), {.replaces = true}), Exception);
        EXPECT_EQ(readFileBytes(at("from/b")), "from/b");
    }
}

namespace {

/// Uses a second file system, which lies in memory.
class BetweenFileSystems : public DesktopFiles {
  protected:
    void SetUp() override {
        std::error_code error;
        // Borrows the unique name of the temporary folder, so that tests running at the same time
        // don't meet in /dev/shm.
        elsewhere = fs::path("/dev/shm") / folder.path.filename();
        fs::create_directory(elsewhere, error);
        struct stat here = {}, there = {};
        // Equal device numbers mean the same file system, where a rename would succeed and the
        // copying would go untested. A folder that couldn't be created makes the second stat()
        // fail and skips the test as well.
        if (stat(folder.path.c_str(), &here) || stat(elsewhere.c_str(), &there) ||
            here.st_dev == there.st_dev)
            GTEST_SKIP() << "There is no other file system";
    }
    void TearDown() override {
        std::error_code error;
        fs::remove_all(elsewhere, error);
    }
    /// Returns the files in "from" and `elsewhere`.
    std::vector<std::string> files() const {
        std::vector<std::string> all;
        for (const fs::path& root : {folder.path / "from", elsewhere})
            for (const auto& entry : fs::recursive_directory_iterator(root))
                if (!entry.is_directory()) all.push_back(entry.path().filename());
        // Directory iterators have no fixed order, so the names are sorted for comparison. A file
        // that exists in both places appears twice.
        std::sort(all.begin(), all.end());
        return all;
    }

    fs::path elsewhere;
};

} // namespace

TEST_F(BetweenFileSystems, FoldersMoveWithEverythingInThem) {
    const fs::path from = folder.path / "from";
    // The link leads nowhere, so the move succeeds only if it recreates the link itself instead of
    // following it.
    fs::create_symlink("nowhere", from / "link");
    // Uses permissions and a time that a newly made folder or file would hardly get by itself, to
    // show that both are carried over.
    fs::permissions(from / "inner", fs::perms::owner_read | fs::perms::owner_write | fs::perms::owner_exec);
    fs::last_write_time(from / "a", fs::file_time_type() + std::chrono::hours(1));
    transferFile(FileTransfer::Move, at("from"), fromSystemPath(elsewhere / "moved"));
    EXPECT_FALSE(fs::exists(from));
    EXPECT_EQ(fs::read_symlink(elsewhere / "moved/link"), "nowhere");
    EXPECT_EQ(fs::status(elsewhere / "moved/inner").permissions(), fs::perms::owner_all);
    EXPECT_EQ(fs::last_write_time(elsewhere / "moved/a"), fs::file_time_type() + std::chrono::hours(1));
    EXPECT_EQ(readFileBytes(fromSystemPath(elsewhere / "moved/inner/c")), "from/inner/c");
    EXPECT_EQ(std::distance(fs::directory_iterator(elsewhere), {}), 1) << "Nothing else stays there";
}

TEST_F(BetweenFileSystems, EveryFileExistsOnceAfterAFailureHalfWay) {
    const std::vector<std::string> before = files();
    const String target = fromSystemPath(elsewhere / "moved");
    int calls = 0;
    // Lets the first call pass and stops at the second, when the transfer is already under way.
    // What was copied by then has to disappear again.
    const auto stop = [&](uint64_t) { return ++calls < 2; };
    EXPECT_THROW(transferFile(FileTransfer::Move, at("from"), target, {.proceed = stop}),
                 OperationAbortedException);
    EXPECT_EQ(files(), before);
    EXPECT_TRUE(fs::is_empty(elsewhere));

    // During the transfer, a file that was copied already is replaced by a folder, which can't be deleted.
    const auto spoil = [&](uint64_t) {
        // The original moves out of the folders that files() lists, and a folder with a new file
        // takes its name. Deleting the source as a plain file then fails.
        fs::rename(folder.path / "from/a", folder.path / "a");
        fs::create_directory(folder.path / "from/a");
        writeFileBytes(at("from/a/new"), "new");
        return true;
    };
    bool isSpoilt = false;
    // The first call finds false and runs spoil(); later calls find true and just let the transfer
    // go on. Spoiling twice would fail, as "from/a" would then be a folder.
    const auto spoilOnce = [&](uint64_t) { return std::exchange(isSpoilt, true) || spoil(0); };
    // Leaves "a" as the only file to transfer, so the expected list below holds nothing but the
    // new file.
    fs::remove(folder.path / "from/b");
    fs::remove_all(folder.path / "from/inner");
    EXPECT_THROW(transferFile(FileTransfer::Move, at("from"), target, {.proceed = spoilOnce}), Exception);
    // The copy of "a" is gone from the target, and the file that appeared during the transfer was
    // not deleted with the source.
    EXPECT_EQ(files(), std::vector<std::string>({"new"}));
    EXPECT_TRUE(pathExists(at("from/a/new")));
}
