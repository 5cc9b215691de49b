/*
 * Checks that an animation passes growing shares up to 1 to its function, then starts the next
 * one, and that the function may restart or even destroy the animation that is calling it.
 */
#include "widgets/windows/animation.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "support/ui_thread.h"

namespace {

using namespace std::chrono_literals;

using Animations = UiThread;

TEST_F(Animations, RunFromTheirBeginToTheirEndAndStartTheNext) {
    std::vector<double> shares;
    std::string ends;
    // Declared before the first animation, which points to it, and so destroyed after it.
    qwx::Animation second(1ms, [&](double) { ends += '2'; });
    qwx::Animation first(600ms, [&](double share) {
        shares.push_back(share);
        if (share == 1) ends += '1';
    });
    first.setNext(&second);
    first.start();
    // A second start must not make it run twice, or another '1' would show up in ends.
    first.start();
    EXPECT_TRUE(runUntil([&] { return ends.size() == 2; }));
    EXPECT_EQ(ends, "12");
    // With less_equal, two equal neighbours count as unsorted too, so each share has to be greater
    // than the one before.
    EXPECT_TRUE(std::ranges::is_sorted(shares, std::less_equal()));
    EXPECT_GT(shares.size(), 3U);
    EXPECT_LT(shares.front(), 0.5);
    EXPECT_EQ(shares.back(), 1);
    EXPECT_FALSE(first.isRunning() || second.isRunning());
}

TEST_F(Animations, BeginAnewWhileTheyRun) {
    bool isRestarted = false;
    double afterRestart = 1;
    std::optional<qwx::Animation> animation;
    animation.emplace(600ms, [&](double share) {
        if (isRestarted) {
            // Keeps the least share since the restart. Below 0.5, it proves that the animation
            // began again instead of going on from where it was.
            afterRestart = std::min(afterRestart, share);
        } else if (share > 0.5) {
            isRestarted = true;
            animation->start();
        }
    });
    animation->start();
    EXPECT_TRUE(runUntil([&] { return isRestarted && !animation->isRunning(); }));
    EXPECT_LT(afterRestart, 0.5);
}

TEST_F(Animations, MayDieInTheirLastStep) {
    qwx::Animation next(1ms, {});
    std::optional<qwx::Animation> animation;
    // Destroys the animation, and with it the function that is running. The animation must not use
    // its members after this call, so it can't start the next one either.
    animation.emplace(1ms, [&](double) { animation.reset(); });
    animation->setNext(&next);
    animation->start();
    EXPECT_TRUE(runUntil([&] { return !animation; }));
    EXPECT_FALSE(next.isRunning());
}

} // namespace
