/*
 * Checks that a pool lends an object to one borrower at a time, uses idle ones again and destroys
 * what it no longer needs. Buffers count themselves in living, which shows when the pool creates
 * and frees them.
 */
#include "logdata/files/lease_pool.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace qtr;

namespace {

struct Buffer {
    explicit Buffer(std::atomic<int>& living) : living(living) { ++living; }
    ~Buffer() { --living; }

    std::atomic<int>& living;
    std::atomic<int> users = 0;
};

} // namespace

TEST(LeasePools, LendEachObjectToOneThread) {
    std::atomic<int> living = 0, collisions = 0;
    {
        LeasePool<Buffer> pool;
        std::vector<std::jthread> threads;
        for (int thread = 0; thread < 4; ++thread)
            threads.emplace_back([&] {
                for (int round = 0; round < 2000; ++round) {
                    const auto lease = pool.lease(living);
                    // A count other than 0 before the increment means that another thread holds
                    // the same buffer.
                    collisions += lease->users++ != 0;
                    --lease->users;
                }
            });
        // Joins the threads, so the counts below are final.
        threads.clear();
        EXPECT_EQ(collisions, 0);
        EXPECT_LE(living, 4);
    }
    EXPECT_EQ(living, 0);
}

TEST(LeasePools, ForgetWhatWasLentBeforeTheyWereCleared) {
    std::atomic<int> living = 0;
    LeasePool<Buffer> pool;
    auto old = pool.lease(living);
    pool.lease(living).reset();
    EXPECT_EQ(pool.lease(living)->users, 0);
    EXPECT_EQ(living, 2) << "the idle one is used again";
    pool.clear();
    EXPECT_EQ(living, 1);
    // Leased before clear(), this buffer is destroyed on its return and doesn't become idle.
    old.reset();
    EXPECT_EQ(living, 0);
}
