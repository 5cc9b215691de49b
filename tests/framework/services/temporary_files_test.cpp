#include "framework/services/temporary_files.h"

#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "support/obstacles.h"
#include "support/temporary_folder.h"

using namespace quor;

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
    // What a run that was killed leaves behind.
    auto left = base.path / "QVNTMP-CD9A7FEB-30B2-4506-9CF4-3CD5626BD0B6-left";
    std::filesystem::create_directory(left);
    std::ofstream(left / "file") << "scratch";
    std::ofstream(left += ".lock");
    std::filesystem::create_directory(base.path / "of somebody else");
    deleteTemporaryFiles();
    EXPECT_TRUE(pathExists(own));
    const auto entries = std::filesystem::directory_iterator(base.path);
    EXPECT_EQ(std::distance(begin(entries), end(entries)), 3) << "our folder, its lock and the other's";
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
        EXPECT_EQ(files.paths(), StringList{fromSystemPath(left / "CAN1-a.tmp")});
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
