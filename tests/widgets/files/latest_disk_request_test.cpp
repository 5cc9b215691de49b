#include "widgets/files/latest_disk_request.h"

#include <future>
#include <optional>
#include <vector>

#include <gtest/gtest.h>

#include "support/window_test.h"

namespace {

using Asking = qwx::LatestDiskRequest<int, int>;

class LatestDiskRequests : public WindowTest {};

TEST_F(LatestDiskRequests, NeverWaitForADiskThatHasGone) {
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

} // namespace
