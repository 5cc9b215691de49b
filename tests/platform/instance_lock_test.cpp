/*
 * Checks locks on files, which have one owner at a time, and claims on folders, which several
 * users may share. Both are tested within one process, and the file lock also against a forked
 * child that is killed while it owns the lock.
 */
#include "platform/instance_lock.h"

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <gtest/gtest.h>

#include "support/obstacles.h"
#include "support/temporary_folder.h"

using platform::FolderClaim;
using platform::InstanceLock;

TEST(InstanceLock, HasOneOwnerAndLeavesNoFile) {
    const TemporaryFolder folder;
    const auto file = folder.path / "a.lock";
    EXPECT_FALSE(InstanceLock::isHeld(file));
    {
        // Both objects live in the same process, so ownership has to belong to the object and not
        // to the process as a whole.
        const InstanceLock owner(file), other(file);
        EXPECT_TRUE(owner.isOwned());
        EXPECT_FALSE(other.isOwned());
        EXPECT_TRUE(InstanceLock::isHeld(file));
    }
    EXPECT_TRUE(std::filesystem::is_empty(folder.path));
}

TEST(InstanceLock, GoesWithAKilledProcess) {
    const TemporaryFolder folder;
    const auto file = folder.path / "a.lock";
    int locked[2];
    ASSERT_EQ(pipe(locked), 0);
    const pid_t child = fork();
    if (child == 0) {
        const InstanceLock lock(file);
        const char answer = lock.isOwned();
        // The byte tells the parent that the lock has been tried, and `pause` then keeps it until
        // the kill.
        if (write(locked[1], &answer, 1) == 1) pause();
        _exit(1);
    }
    char isOwned = 0;
    ASSERT_EQ(read(locked[0], &isOwned, 1), 1);
    EXPECT_TRUE(isOwned);
    EXPECT_TRUE(InstanceLock::isHeld(file));
    // SIGKILL lets no destructor run, so the lock has to go with the process itself. Without
    // `waitpid`, the check could come before the child has ended.
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    EXPECT_FALSE(InstanceLock::isHeld(file));
    EXPECT_TRUE(InstanceLock(file).isOwned());
    close(locked[0]);
    close(locked[1]);
}

TEST(InstanceLock, IsHeldByNobodyWhereSomethingElseStands) {
    const TemporaryFolder folder;
    const auto file = folder.path / "a.lock";
    for (const Obstacle& obstacle : obstacles) {
        obstacle.putAt(file);
        try {
            EXPECT_FALSE(InstanceLock::isHeld(file)) << obstacle.name;
        } catch (const std::system_error&) {
            // Nothing can be found out about this obstacle, but the call didn't wait.
        }
        std::filesystem::remove(file);
    }
}

TEST(InstanceLock, AFolderIsClaimedAsLongAsSomebodyUsesIt) {
    const TemporaryFolder folder;
    EXPECT_FALSE(FolderClaim::isHeld(folder.path));
    {
        const FolderClaim claim(folder.path), other(folder.path);
        EXPECT_TRUE(FolderClaim::isHeld(folder.path));
    }
    EXPECT_FALSE(FolderClaim::isHeld(folder.path));
    // A missing folder counts as unclaimed and is no error.
    EXPECT_FALSE(FolderClaim::isHeld(folder.path / "missing"));
}
