#include "widgets/grid/auto_scroller.h"

#include <gtest/gtest.h>

using qwx::AutoScroller;

TEST(AutoScroller, IsFasterFurtherOutside) {
    const struct {
        int length, margin, mouse; // a view that begins at 100, and the mouse
        int direction;
        double seconds;
    } cases[] = {
        {200, 20, 200, 0, 0.5}, {200, 20, 121, 0, 0.5},      {200, 20, 120, -1, 0.5},
        {200, 20, 279, 1, 0.5}, {200, 20, 110, -1, 0.05303}, {200, 1, 318, 1, 0.05},
        {20, 20, 109, -1, 0.5}, {20, 20, 110, 1, 0.32294}, // a small view scrolls from its middle on
    };
    for (const auto& entry : cases) {
        const auto motion = AutoScroller::motionFor(100, entry.length, entry.margin, entry.mouse);
        EXPECT_EQ(motion.direction, entry.direction) << entry.mouse;
        EXPECT_NEAR(motion.interval.count(), entry.seconds, 0.0001) << entry.mouse;
    }
}
