/*
 * Checks the fixture that runs an event loop inside a test: posted calls and timers are handled on
 * the test's own thread, while it waits in runUntil or runPosted.
 */
#include "support/ui_thread.h"

#include <stdexcept>
#include <thread>

#include <wx/app.h>
#include <wx/timer.h>

TEST_F(UiThread, RunsWhatOtherThreadsPost) {
    const auto uiThread = std::this_thread::get_id();
    // A default id belongs to no thread, so the condition can't hold before the call has run.
    std::thread::id ranOn;
    std::thread worker(
        [&] { wxAppConsole::GetInstance()->CallAfter([&] { ranOn = std::this_thread::get_id(); }); });
    EXPECT_TRUE(runUntil([&] { return ranOn == uiThread; }));
    worker.join();
}

TEST_F(UiThread, RunsTimersAndPassesOnWhatWorkThrows) {
    wxTimer timer;
    bool fired = false;
    timer.Bind(wxEVT_TIMER, [&](wxTimerEvent&) { fired = true; });
    timer.StartOnce(1);
    EXPECT_TRUE(runUntil([&] { return fired; }));
    wxAppConsole::GetInstance()->CallAfter([] { throw std::runtime_error("told"); });
    EXPECT_THROW(runPosted(), std::runtime_error);
}
