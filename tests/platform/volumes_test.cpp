/*
 * Checks that a missing folder is judged by the volume on which it would be created.
 */
#include "platform/volumes.h"

#include <gtest/gtest.h>

TEST(Volumes, AreKnownForFoldersThatAreMissingStill) {
    using namespace platform;
    if (!std::filesystem::exists("/dev/shm")) GTEST_SKIP() << "no shared memory here";
    EXPECT_EQ(volumeKindAt("/dev/shm/missing/folder"), VolumeKind::Memory);
    EXPECT_EQ(volumeKindAt("/"), VolumeKind::Fixed);
}
