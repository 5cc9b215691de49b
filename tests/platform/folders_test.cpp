/*
 * Checks that the scratch folder follows TMPDIR, but gives way to the cache folder where TMPDIR
 * lies in shared memory.
 */
#include "platform/folders.h"

#include <cstdlib>

#include <gtest/gtest.h>

TEST(Folders, ForScratchFilesLieOnADisk) {
    if (!std::filesystem::exists("/dev/shm")) GTEST_SKIP() << "no shared memory here";
    setenv("TMPDIR", "/dev/shm/missing/folder", true);
    EXPECT_EQ(platform::scratchFolder(), platform::cacheFolder());
    setenv("TMPDIR", "/", true);
    EXPECT_EQ(platform::scratchFolder(), "/");
}
