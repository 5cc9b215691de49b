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
    for (const uint64_t room : {0, 131'072, 131'073}) {
        SampleCache<double> cache;
        cache.reserve(room);
        ASSERT_EQ(cache.isInFile(), room > 131'072);
        std::vector<double> model(600); // 0 where nothing was written
        std::mt19937 random(1);
        for (int round = 1; round < 120; ++round) {
            const std::vector<double> values(random() % 9, round);
            const size_t place = random() % 500;
            cache.write(place, values);
            std::ranges::copy(values, model.begin() + int(place));
            std::optional<uint64_t> lastFilled;
            for (size_t index = 0; index < 520; ++index) {
                const auto start = model.begin() + int(index);
                std::vector<double> read(20);
                read.resize(cache.read(index, read));
                ASSERT_EQ(read, std::vector(start, std::find(start, start + 20, 0)));
                ASSERT_EQ(cache.lastFilledBefore(index), lastFilled);
                if (*start != 0) lastFilled = index;
            }
        }
        for (const auto& file :
             std::filesystem::directory_iterator(quor::toSystemPath(quor::temporaryFolder())))
            EXPECT_THAT(file.path().filename().string(), testing::Not(testing::HasSubstr("SampleCache")));
    }
}

TEST(SampleCaches, TellWhenThereIsNoRoom) {
    EXPECT_THAT(
        [] { SampleCache<double>().reserve(UINT64_MAX); },
        testing::ThrowsMessage<quor::Exception>(testing::StartsWith("Insufficient space in temp folder: ")));
}

TEST(RwMutexes, RefuseAThreadThatHoldsThem) {
    quor::RwMutex mutex;
    quor::RwMutex::UpgradableSharedLock lock(mutex);
    EXPECT_THAT([&] { mutex.lock(); },
                testing::ThrowsMessage<quor::RwMutexRecursiveLockException>(
                    testing::MatchesRegex("Recursive lock of RwMutex in thread 0x[0-9A-F]{8}")));
    std::thread([&] { const quor::RwMutex::SharedLock other(mutex); }).join();
    EXPECT_FALSE(mutex.isHeldExclusivelyHere());
    lock.upgrade();
    EXPECT_THROW(mutex.lock_shared(), quor::RwMutexRecursiveLockException);
    EXPECT_TRUE(mutex.isHeldExclusivelyHere());
}

TEST(TaskProgress, IsListedWhileItIsUsedAndAddsUpItsSteps) {
    TaskProgressHandler& handler = TaskProgressHandler::instance();
    const uint32_t version = handler.listVersion();
    {
        const TaskProgressUse first("First"), second("Second");
        EXPECT_EQ(handler.tasks(), (std::vector{first.task, second.task}));
        EXPECT_EQ(second.task->id, first.task->id + 1);
        EXPECT_EQ(first.task->progress(), -1);

        TaskProgressStep top{first.task.get()}, inner{nullptr, &top, 1, 2};
        top.propagate(1, 4, 500, 4000);
        EXPECT_EQ(first.task->progress(), 281);
        const uint32_t told = handler.progressVersion();
        top.propagate(1, 4, 500, 4000);
        EXPECT_EQ(handler.progressVersion(), told);
        inner.propagate(1, 2, 0, 500);
        EXPECT_EQ(first.task->progress(), 750);
        top.propagate(1, 0, 0, 1);
        EXPECT_EQ(first.task->progress(), 0);
    }
    EXPECT_TRUE(handler.tasks().empty());
    EXPECT_EQ(handler.listVersion(), version + 4);
}
