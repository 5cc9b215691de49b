#include <algorithm>

#include "framework/base/exception.h"
#include "framework/services/async_service.h"
#include "framework/services/runnable_thread.h"
#include "framework/services/timer_service.h"
#include "support/ui_thread.h"

using namespace quor;

namespace {

class Workers : public UiThread {};

struct Owner : GuardedObject {};

/// Counts its runs. Each run lasts until the thread is stopped.
class Waiting : public Thread {
  public:
    ~Waiting() override { stop(); }
    std::atomic<int> runs = 0;

  private:
    void run() override {
        ++runs;
        while (isRunning()) std::this_thread::yield();
    }
};

} // namespace

TEST_F(Workers, ThreadsStartAgain) {
    Waiting thread;
    thread.stop();
    for (int start = 0; start < 2; ++start) {
        thread.start();
        EXPECT_TRUE(thread.isRunning());
        EXPECT_TRUE(runUntil([&] { return thread.runs == start + 1; }));
    }
    thread.stop();
    EXPECT_FALSE(thread.isRunning());
}

TEST_F(Workers, JobsRunInOrderAndTheRestIsDropped) {
    std::string done;
    {
        RunnableThread thread;
        for (const char name : {'A', 'B', 'C'}) thread.add([&done, name] { done += name; });
        thread.start();
        thread.waitUntilIdle();
        thread.stop();
        thread.add([&done] { done += 'D'; });
    }
    EXPECT_EQ(done, "ABC");
}

TEST_F(Workers, WaitingJobsCanBeDiscarded) {
    std::string done;
    RunnableThread thread;
    thread.add([&done] { done += 'A'; });
    thread.discardPending();
    thread.add([&done] { done += 'B'; });
    thread.start();
    thread.waitUntilIdle();
    EXPECT_EQ(done, "B");
}

TEST_F(Workers, ResultsReachLivingOwnersOnTheUiThread) {
    AsyncService service(nullptr, 2);
    const auto here = std::this_thread::get_id();
    Owner owner;
    auto mortal = std::make_unique<Owner>();
    int sum = 0;
    service.post(
        &owner, [&] { return std::this_thread::get_id() == here ? 100 : 1; },
        [&](int result) { sum += std::this_thread::get_id() == here ? result : 100; },
        [&](const Exception&) { sum += 100; });
    service.post(
        mortal.get(), [] { return 1; }, [&](int) { sum += 100; }, [&](const Exception&) { sum += 100; });
    service.post(
        mortal.get(), []() -> int { throw Exception("late"); }, [&](int) { sum += 100; },
        [&](const Exception&) { sum += 100; });
    mortal.reset();
    EXPECT_TRUE(runUntil([&] { return service.isIdle() && sum != 0; }));
    runPosted();
    EXPECT_EQ(sum, 1);
    service.requestStop();
    EXPECT_THROW(service.post([] {}), Exception);
}

TEST_F(Workers, WhatWorkThrowsReachesItsOwner) {
    Owner owner;
    AsyncService service(nullptr, 1);
    const auto here = std::this_thread::get_id();
    std::vector<std::string> told;
    const auto fail = [&](auto thrown) {
        service.post(
            &owner, [thrown]() -> int { throw thrown; }, [&](int) { told.emplace_back("a result"); },
            [&](const Exception& error) {
                EXPECT_EQ(std::this_thread::get_id(), here);
                const bool isAborted = dynamic_cast<const OperationAbortedException*>(&error);
                told.push_back(isAborted ? "aborted" : error.message().toUtf8());
            });
    };
    fail(OperationAbortedException());
    fail(std::length_error("too long"));
    fail(7);
    EXPECT_TRUE(runUntil([&] { return told.size() == 3; }));
    EXPECT_EQ(told, (std::vector<std::string>{"aborted", "too long", "Unspecified Exception"}));
}

TEST_F(Workers, ShotsFireInTheOrderOfTheirTimes) {
    using namespace std::chrono_literals;
    Owner owner;
    std::string fired;
    const auto now = TimerSingleShot::Clock::now();
    const std::pair<char, std::chrono::milliseconds> plan[] = {{'c', 30ms}, {'a', 0ms}, {'b', 0ms}};
    for (const auto& [name, delay] : plan)
        TimerService::instance().scheduleAt(now + delay)->fired.connect(&owner, [&fired, name] {
            fired += name;
        });
    EXPECT_TRUE(runUntil([&] { return fired.size() == 3; }));
    EXPECT_EQ(fired, "abc");
}
