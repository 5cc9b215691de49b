/*
 * Checks storage for computed samples, which moves from memory to a temporary file when much room
 * is reserved, together with the lock and the progress list that live beside it. The caches are
 * filled at random and compared with a plain model or with values that name their owner. File use
 * is judged from outside, by the folder's contents and the process's open descriptors.
 */
#include "logdata/channels/sample_cache.h"

#include <random>
#include <thread>

#include <gmock/gmock.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/services/temporary_files.h"
#include "logdata/channels/rw_mutex.h"
#include "logdata/channels/task_progress.h"

using namespace qtr;

TEST(SampleCaches, GiveBackJustWhatWasWritten) {
    // 131,072 values are the most that stay in memory; one more moves the cache to a file. With
    // room 0 the writes go beyond what was reserved and must still work.
    for (const uint64_t room : {0, 131'072, 131'073}) {
        SampleCache<double> cache;
        cache.reserve(room);
        ASSERT_EQ(cache.isInFile(), room > 131'072);
        std::vector<double> model(600); // 0 where nothing was written
        std::mt19937 random(1);
        for (int round = 1; round < 120; ++round) {
            // Values start at 1, so a 0 in the model marks a place not yet written.
            const std::vector<double> values(random() % 9, round);
            const size_t place = random() % 500;
            cache.write(place, values);
            std::ranges::copy(values, model.begin() + int(place));
            for (size_t index = 0; index < 520; ++index) {
                const auto start = model.begin() + int(index);
                std::vector<double> read(20);
                read.resize(cache.read(index, read));
                // A read stops at the first gap, even if there are written values behind it.
                ASSERT_EQ(read, std::vector(start, std::find(start, start + 20, 0)));
            }
        }
        // The cache is still alive here, so its file must not show up in the folder even while in
        // use.
        for (const auto& file :
             std::filesystem::directory_iterator(quor::toSystemPath(quor::temporaryFolder())))
            EXPECT_THAT(file.path().filename().string(), testing::Not(testing::HasSubstr("SampleCache")));
    }
}

TEST(SampleCaches, ShareOneFile) {
    // The iterator's own descriptor is counted on both sides of a comparison and cancels out.
    const auto openFiles = [] {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    const auto before = openFiles();
    std::mt19937 random(1);
    std::vector<SampleCache<uint64_t>> caches(60);
    std::vector<uint64_t> sizes(caches.size());
    for (uint64_t round = 1; round < 600; ++round) {
        const size_t changed = random() % caches.size();
        sizes[changed] = round % 5 == 0 ? 0 : 140'000 + random() % 100'000;
        caches[changed].clear();
        if (sizes[changed] != 0) {
            caches[changed].reserve(sizes[changed]);
            // The values are the number of the cache, so space shared by mistake in the common
            // file would show up as a foreign number.
            const std::vector<uint64_t> values(10, changed);
            for (const uint64_t place : {uint64_t(0), sizes[changed] - 10})
                caches[changed].write(place, values);
        }
        for (size_t index = 0; index < caches.size(); ++index)
            for (const uint64_t place : {uint64_t(0), sizes[index] - 10}) {
                // For an empty cache, sizes[index] - 10 wraps around to a huge place, where a read
                // has to give 0 values.
                std::vector<uint64_t> values(10);
                ASSERT_EQ(caches[index].read(place, values), sizes[index] == 0 ? 0 : 10);
                if (sizes[index] != 0) ASSERT_THAT(values, testing::Each(index));
            }
    }
    EXPECT_EQ(openFiles(), before + 1);
    // The shared file is closed with the last cache that uses it.
    caches.clear();
    EXPECT_EQ(openFiles(), before);
}

TEST(SampleCaches, TellWhenThereIsNoRoom) {
    EXPECT_THAT(
        [] { SampleCache<double>().reserve(UINT64_MAX); },
        testing::ThrowsMessage<quor::Exception>(testing::StartsWith("Insufficient space in temp folder: ")));
}

TEST(RwMutexes, RefuseAThreadThatHoldsThem) {
    quor::RwMutex mutex;
    quor::RwMutex::UpgradableSharedLock lock(mutex);
    // Waiting here would block the thread on itself for good, so the mutex throws instead.
    EXPECT_THAT([&] { mutex.lock(); },
                testing::ThrowsMessage<quor::RwMutexRecursiveLockException>(
                    testing::MatchesRegex("Recursive lock of RwMutex in thread 0x[0-9A-F]{8}")));
    // Other threads can still share the mutex before the upgrade. The join ends that shared lock
    // first, as upgrade() could not become exclusive beside it.
    std::thread([&] { const quor::RwMutex::SharedLock other(mutex); }).join();
    EXPECT_FALSE(mutex.isHeldExclusivelyHere());
    lock.upgrade();
    EXPECT_THROW(mutex.lock_shared(), quor::RwMutexRecursiveLockException);
    EXPECT_TRUE(mutex.isHeldExclusivelyHere());
}

TEST(TaskProgress, IsListedWhileItIsUsed) {
    TaskProgressHandler& handler = TaskProgressHandler::instance();
    const uint32_t version = handler.listVersion();
    {
        const TaskProgressUse first("First"), second("Second");
        EXPECT_EQ(handler.tasks(), (std::vector{first.task, second.task}));
        EXPECT_EQ(second.task->id, first.task->id + 1);
        EXPECT_EQ(first.task->progress(), -1);

        const uint32_t told = handler.progressVersion();
        second.setProgress(0.2815);
        // Progress is kept in whole thousandths with the rest dropped, and is -1 until it is first
        // set.
        EXPECT_EQ(second.task->progress(), 281);
        EXPECT_NE(handler.progressVersion(), told);
    }
    EXPECT_TRUE(handler.tasks().empty());
    // Two tasks added and two removed make four changes of the list.
    EXPECT_EQ(handler.listVersion(), version + 4);
}
