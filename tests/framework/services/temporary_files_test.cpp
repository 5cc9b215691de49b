#include "framework/services/temporary_files.h"

#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cstdarg>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/obstacles.h"
#include "support/temporary_folder.h"

using namespace quor;

static std::function<void(const std::string& folder)> beforeListing;

/// Replaces the system function that opens folders for listing. So a test can change a folder just before it
/// is listed, as another program might.
extern "C" [[gnu::visibility("default")]] int openAt(int folder, const char* path, int flags,
                                                     ...) __asm__("openat");
int openAt(int folder, const char* path, int flags, ...) {
    if (beforeListing) beforeListing(path);
    va_list rest;
    va_start(rest, flags);
    const mode_t mode = flags & O_CREAT ? va_arg(rest, mode_t) : 0;
    va_end(rest);
    return int(syscall(SYS_openat, folder, path, flags, mode));
}

namespace {

class TemporaryFiles : public testing::Test {
  protected:
    TemporaryFiles() { setConfiguredTemporaryFolder(fromSystemPath(base.path)); }
    ~TemporaryFiles() override { setConfiguredTemporaryFolder({}); }

    const TemporaryFolder base;
};

} // namespace

TEST_F(TemporaryFiles, HaveNewNamesInOneFolder) {
    const String first = temporaryFileName("setup"), second = temporaryFileName("setup");
    EXPECT_NE(first, second);
    EXPECT_FALSE(pathExists(first));
    EXPECT_EQ(parentPath(first), temporaryFolder());
    EXPECT_TRUE(isSameOrAncestorPath(fromSystemPath(base.path), first));
}

TEST_F(TemporaryFiles, OfEndedRunsAreDeletedAndOurOwnStay) {
    const String own = generateTemporaryFileName("setup");
    // These are the files that a killed run leaves behind.
    auto left = base.path / "QVNTMP-CD9A7FEB-30B2-4506-9CF4-3CD5626BD0B6-left";
    std::filesystem::create_directory(left);
    std::ofstream(left / "file") << "scratch";
    std::ofstream(left += ".lock");
    std::filesystem::create_directory(base.path / "of somebody else");
    deleteTemporaryFiles();
    EXPECT_TRUE(pathExists(own));
    const auto entries = std::filesystem::directory_iterator(base.path);
    EXPECT_EQ(std::distance(begin(entries), end(entries)), 3) << "two folders, and the lock of ours";
}

TEST_F(TemporaryFiles, ThatTheUserMayMissStayUntilSomebodyHasLookedAtThem) {
    const auto left = base.path / "QVNTMP-CD9A7FEB-30B2-4506-9CF4-3CD5626BD0B6-left";
    std::filesystem::create_directory(left);
    for (const char* const name : {"CAN1-a.tmp", "setup-b.tmp"}) std::ofstream(left / name) << "scratch";
    generateTemporaryFileName("CAN1"); // this run's own
    deleteTemporaryFiles("CAN*.tmp");
    EXPECT_FALSE(exists(left / "setup-b.tmp"));
    {
        const LeftTemporaryFiles files("CAN*.tmp");
        ASSERT_EQ(files.paths().size(), 1);
        EXPECT_TRUE(equivalent(toSystemPath(files.paths()[0]), left / "CAN1-a.tmp"));
        EXPECT_TRUE(LeftTemporaryFiles("CAN*.tmp").paths().empty()) << "another run would get them, too";
        deleteTemporaryFiles();
        EXPECT_TRUE(exists(left / "CAN1-a.tmp"));
    }
    deleteTemporaryFiles();
    EXPECT_FALSE(exists(left));
}

TEST_F(TemporaryFiles, StayWhenSomebodyDeletesTheirLock) {
    const String own = generateTemporaryFileName("setup");
    EXPECT_TRUE(deleteFile(temporaryFolder() + ".lock"));
    deleteTemporaryFiles();
    EXPECT_TRUE(pathExists(own));
}

TEST_F(TemporaryFiles, OfEndedRunsAreDeletedWithoutLeavingTheirFolder) {
    const TemporaryFolder home;
    std::ofstream(home.path / "CAN private.tmp") << "kept";
    const auto left = base.path / "QVNTMP-CD9A7FEB-30B2-4506-9CF4-3CD5626BD0B6-left",
               link = base.path / "link";
    create_directory(left);
    std::ofstream(left / "file") << "scratch";
    create_directory_symlink(home.path, link);
    const auto swapFolders = [&] {
        renameat2(AT_FDCWD, left.c_str(), AT_FDCWD, link.c_str(), RENAME_EXCHANGE);
    };
    beforeListing = [&](const std::string& folder) {
        if (folder != base.path && !is_symlink(left)) swapFolders();
    };
    EXPECT_TRUE(LeftTemporaryFiles("CAN*.tmp").paths().empty()) << "the user might discard the file";
    swapFolders();
    deleteTemporaryFiles();
    beforeListing = {};
    EXPECT_TRUE(exists(home.path / "CAN private.tmp"));
}

TEST_F(TemporaryFiles, OfAnotherUserStay) {
    if (geteuid() != 0) GTEST_SKIP() << "only root could delete them";
    const auto left = base.path / "QVNTMP-CD9A7FEB-30B2-4506-9CF4-3CD5626BD0B6-left";
    std::filesystem::create_directory(left);
    std::ofstream(left / "CAN1-a.tmp");
    ASSERT_EQ(chown(left.c_str(), 4711, 4711), 0);
    deleteTemporaryFiles();
    EXPECT_TRUE(exists(left / "CAN1-a.tmp"));
    EXPECT_TRUE(LeftTemporaryFiles("CAN*.tmp").paths().empty());
}

TEST_F(TemporaryFiles, OfOthersKeepNobodyWaiting) {
    for (const Obstacle& obstacle : obstacles) {
        const std::string name = "QVNTMP-CD9A7FEB-30B2-4506-9CF4-3CD5626BD0B6-";
        obstacle.putAt(base.path / (name + obstacle.name + ".lock"));
        obstacle.putAt(base.path / (name + obstacle.name));
    }
    deleteTemporaryFiles();
}

TEST_F(TemporaryFiles, GoToTheSystemsPlaceWhenTheChosenOneCannotBeMade) {
    setConfiguredTemporaryFolder("/proc/none");
    EXPECT_EQ(configuredTemporaryFolder(), "");
    EXPECT_EQ(baseTemporaryFolder(), systemTemporaryFolder());
}
