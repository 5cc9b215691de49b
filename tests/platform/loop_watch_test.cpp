/*
 * Checks that the watch reports a turn of the GLib main loop that exceeds the limit, together with
 * the work that took longest in it. The helpers run a function as one idle callback and then end
 * the turn.
 */
#include "platform/loop_watch.h"

#include <vector>

#include <glib.h>
#include <gmock/gmock.h>

using namespace std::chrono_literals;

namespace {

constexpr auto limit = 20ms;

void workFor(std::chrono::milliseconds time) {
    const auto end = std::chrono::steady_clock::now() + time;
    while (std::chrono::steady_clock::now() < end) {
    }
}

void runInLoop(void (*work)()) {
    g_idle_add(
        [](void* handler) -> gboolean {
            reinterpret_cast<void (*)()>(handler)();
            return G_SOURCE_REMOVE;
        },
        reinterpret_cast<void*>(work));
    // Without blocking, this runs whatever is ready and stops when nothing is left.
    while (g_main_context_iteration(nullptr, false)) {
    }
    platform::leaveLoopTurn();
}

} // namespace

TEST(LoopWatches, TellOfLongTurnsAndWhatTookThem) {
    std::vector<platform::LoopTurn> told;
    platform::watchLoop(limit, [&](const platform::LoopTurn& turn) { told.push_back(turn); });
    runInLoop([] {
        platform::noteLoopWork(typeid(int));
        platform::noteLoopWork(typeid(std::vector<int>), &typeid(double));
        workFor(2 * limit);
        platform::noteLoopWork(typeid(char));
    });
    ASSERT_EQ(told.size(), 1u);
    EXPECT_GE(told[0].duration, 2 * limit);
    EXPECT_LE(told[0].processorTime, told[0].duration);
    // The stretch from the second note to the third holds the 40 ms, so neither `int` nor `char`
    // is named.
    EXPECT_THAT(told[0].work, testing::MatchesRegex("std::vector<int.* for double"));

    workFor(2 * limit); // between turns, this doesn't count
    runInLoop([] {});
    EXPECT_EQ(told.size(), 1u);
    // The handler refers to `told`, which goes out of scope here, so it must be replaced.
    platform::watchLoop(limit, {});
}
