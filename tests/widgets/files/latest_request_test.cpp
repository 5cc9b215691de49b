#include "widgets/files/latest_request.h"

#include <future>
#include <optional>
#include <vector>

#include <gtest/gtest.h>

#include "support/window_test.h"

namespace {

using Asking = qwx::LatestRequest<int, int>;

class LatestRequests : public WindowTest {};

TEST_F(LatestRequests, NeverWaitForADiskThatHasGone) {
    std::promise<void> disk;
    std::vector<int> results;
    std::optional<Asking> asking(
        std::in_place,
        [answer = disk.get_future().share()](int request, const Asking::IsCancelled&) {
            if (request == 1) answer.wait();
            return request;
        },
        [&](int result) { results.push_back(result); });
    asking->request(1);
    asking->request(2);
    EXPECT_TRUE(runUntil([&] { return !results.empty(); }));
    asking->request(1);
    asking.reset();
    disk.set_value();
    EXPECT_TRUE(runUntil([] { return !platform::LooseThread::areAnyRunning(); }));
    runPosted();
    EXPECT_EQ(results, std::vector({2}));
}

TEST_F(LatestRequests, RunOneByOneAndAreAnsweredEvenWhenTheWorkFails) {
    std::vector<int> results;
    std::atomic<int> started = 0;
    std::atomic<bool> areAllAsked = false;
    const auto owned = std::make_shared<int>();
    Asking asking(
        [&, owned](int request, const Asking::IsCancelled& isCancelled) {
            ++started;
            while (request == 1 && !(areAllAsked && isCancelled())) std::this_thread::yield();
            if (request == 5) throw std::runtime_error("No answer");
            return request;
        },
        [&](int result) { results.push_back(result); }, Asking::Order::OneByOne);
    asking.request(1);
    ASSERT_TRUE(runUntil([&] { return started == 1; }));
    for (const int request : {2, 3, 4}) asking.request(request);
    areAllAsked = true;
    ASSERT_TRUE(runUntil([&] { return !results.empty(); }));
    EXPECT_EQ(started, 2) << "the old ones never begin";
    asking.request(5);
    ASSERT_TRUE(runUntil([&] { return results.size() == 2; }));
    EXPECT_TRUE(runUntil([] { return !platform::LooseThread::areAnyRunning(); }));
    runPosted();
    EXPECT_EQ(results, std::vector({4, 0}));
    EXPECT_EQ(owned.use_count(), 2);
}

} // namespace
