/*
 * Checks the shared timers that drive animations: whoever holds the pointer keeps the timer
 * ticking, and it must survive slow listeners and being released by one of them.
 */
#include "widgets/windows/anim_timer.h"

#include <wx/app.h>
#include <wx/evtloop.h>
#include <wx/stopwatch.h>

#include "support/ui_thread.h"

namespace {

using AnimTimers = UiThread;

TEST_F(AnimTimers, TickWhileSomebodyHoldsThem) {
    auto timer = qwx::AnimTimer::smoothInstance();
    EXPECT_EQ(timer, qwx::AnimTimer::smoothInstance());
    EXPECT_FALSE(timer == qwx::AnimTimer::instance());
    int ticks = 0;
    timer->tick.connect([&] {
        if (++ticks == 3) timer.reset(); // releases the last pointer during the timer's own tick
    });
    EXPECT_TRUE(runUntil([&] { return !timer; }));
    EXPECT_EQ(ticks, 3);
}

TEST_F(AnimTimers, DontPileUpBehindSlowTicks) {
    const auto timer = qwx::AnimTimer::smoothInstance();
    int ticks = 0;
    timer->tick.connect([&] {
        ++ticks;
        const wxStopWatch watch;
        while (watch.Time() < 50) {
        }
    });
    wxStopWatch watch;
    ASSERT_TRUE(runUntil([&] { return ticks == 3; }));
    // Each wait of 16 milliseconds starts after the former tick has ended: 3 * 66 = 198. If it ran
    // during the slow ticks, the three would take only about 16 + 3 * 50 = 166.
    EXPECT_GE(watch.Time(), 3 * (50 + 16));
}

/// With idle events, all windows would check their state all the time while one of them moves.
TEST_F(AnimTimers, LeadToNoIdleEvents) {
    const auto timer = qwx::AnimTimer::smoothInstance();
    int ticks = 0;
    timer->tick.connect([&ticks] { ++ticks; });
    ASSERT_TRUE(runUntil([&] { return ticks > 0; }));
    int idleEvents = 0;
    const auto count = [&](wxIdleEvent& event) {
        // Lets the application handle the event as usual.
        event.Skip();
        ++idleEvents;
    };
    wxAppConsole::GetInstance()->Bind(wxEVT_IDLE, count);
    while (ticks < 5) wxEventLoopBase::GetActive()->DispatchTimeout(1000);
    // Has to be the same object as in Bind(), since wxWidgets finds function objects again by
    // their identity.
    wxAppConsole::GetInstance()->Unbind(wxEVT_IDLE, count);
    // Four ticks pass while counting, so one idle event for each tick would be too many.
    EXPECT_LE(idleEvents, 1);
}

} // namespace
