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

/// Counts its runs, and waits in each until it is woken.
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

TEST_F(Workers, ResultsReachLivingOwnersOnTheUiThread) {
    AsyncService service(nullptr, 2);
    const auto here = std::this_thread::get_id();
    Owner owner;
    auto mortal = std::make_unique<Owner>();
    int sum = 0;
    service.post(
        &owner, [&] { return std::this_thread::get_id() == here ? 100 : 1; },
        [&](int result) { sum += std::this_thread::get_id() == here ? result : 100; });
    service.post(
        &owner, []() -> int { throw Exception("logged"); }, [&](int) { sum += 100; });
    service.post(
        mortal.get(), [] { return 1; }, [&](int) { sum += 100; });
    mortal.reset();
    EXPECT_TRUE(runUntil([&] { return service.isIdle() && sum != 0; }));
    runPosted();
    EXPECT_EQ(sum, 1);
    service.requestStop();
    EXPECT_THROW(service.post([] {}), Exception);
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
