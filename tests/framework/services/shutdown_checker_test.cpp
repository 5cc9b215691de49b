#include "framework/services/shutdown_checker.h"

#include <gtest/gtest.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

class ShutdownCheck : public testing::Test {
  protected:
    const TemporaryFolder folder;
    const String path = appendPath(fromSystemPath(folder.path), "shutdown_check.txt");
    const std::string crashed = "00112233-4455-6677-8899-aabbccddeeff\n\n";
};

} // namespace

TEST_F(ShutdownCheck, RunningAndClosedInstancesAreNotMissed) {
    ShutdownChecker first(path);
    first.registerInstance();
    {
        ShutdownChecker second(path);
        second.registerInstance();
        EXPECT_TRUE(second.wasCleanShutdown());
        EXPECT_TRUE(first.wasCleanShutdown());
    }
    EXPECT_EQ(readLinesUtf8(path).size(), 1u);
    first.unregisterInstance();
    EXPECT_EQ(getFileSize(path), 0u);
    EXPECT_EQ(scanFolder(parentPath(path)), StringList{path}) << "no lock is left";
}

TEST_F(ShutdownCheck, ACrashIsToldOnceEvenWhenAnotherInstanceClosesFirst) {
    ShutdownChecker other(path);
    other.registerInstance();
    writeFileBytes(path, crashed + readFileBytes(path));
    other.unregisterInstance();

    ShutdownChecker next(path);
    next.registerInstance();
    EXPECT_FALSE(next.wasCleanShutdown());
    EXPECT_FALSE(next.wasCleanShutdown());
    ShutdownChecker afterwards(path);
    EXPECT_TRUE(afterwards.wasCleanShutdown());
}
