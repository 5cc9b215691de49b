#include "widgets/files/latest_request_worker.h"

#include <vector>

#include <gtest/gtest.h>

#include "support/window_test.h"

namespace {

using Worker = qwx::LatestRequestWorker<int, int>;

class LatestRequestWorkers : public WindowTest {};

TEST_F(LatestRequestWorkers, AnswerTheNewestRequestAlone) {
    std::vector<int> results;
    std::atomic<int> started = 0;
    Worker worker(
        [&](int request, const Worker::IsCancelled& isCancelled) {
            ++started;
            while (request == 1 && !isCancelled()) std::this_thread::yield();
            return request;
        },
        [&](int result) { results.push_back(result); });
    worker.request(1);
    ASSERT_TRUE(runUntil([&] { return started == 1; }));
    for (const int request : {2, 3, 4}) worker.request(request);
    ASSERT_TRUE(runUntil([&] { return !results.empty(); }));
    worker.request(5);
    ASSERT_TRUE(runUntil([&] { return results.size() == 2; }));
    EXPECT_EQ(results, std::vector({4, 5}));
}

TEST_F(LatestRequestWorkers, EndAtOnceWithAllThatTheyDo) {
    for (int round = 0; round < 200; ++round) {
        Worker worker(
            [](int request, const Worker::IsCancelled& isCancelled) {
                while (!isCancelled()) std::this_thread::yield();
                return request;
            },
            [](int) { FAIL() << "Nobody waits for it"; });
        if (round % 2) worker.request(round);
    }
    runPosted();
}

} // namespace
