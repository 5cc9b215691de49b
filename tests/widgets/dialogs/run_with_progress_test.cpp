/*
 * Checks work that runs on a second thread behind a modal dialog. The worker reports a fraction
 * and asks regularly whether it was cancelled, while the input registered with `inNextDialog` runs
 * on the main thread. An atomic flag decides when the worker may end. `runWithProgress` waits for
 * its worker even after an abort, whereas `runUnlessAborted` leaves it behind.
 */
#include "widgets/dialogs/run_with_progress.h"

#include <atomic>
#include <thread>

#include <wx/gauge.h>

#include "framework/base/exception.h"
#include "support/modal_dialog_test.h"
#include "widgets/dialogs/run_unless_aborted.h"

using quor::WorkProgress;

namespace {

class WorkWithProgress : public ModalDialogTest {
  protected:
    WorkWithProgress() { shortWork = {}; }
};

TEST_F(WorkWithProgress, RunsOnAWorkerAndThrowsWhatThatThrows) {
    std::thread::id worker;
    EXPECT_TRUE(
        runWithProgress(frame, "Export", [&](WorkProgress&) { worker = std::this_thread::get_id(); }));
    // The worker writes its id without a lock; it can be read here because the work has ended by
    // the time the call returns.
    EXPECT_NE(worker, std::this_thread::get_id());
    const auto fail = [](WorkProgress&) { throw quor::InternalException("Disk full"); };
    EXPECT_THROW(runWithProgress(frame, "Export", fail), quor::InternalException);
}

TEST_F(WorkWithProgress, IsShownUntilItEndsOrTheUserAborts) {
    std::atomic<bool> mayEnd = false;
    const auto work = [&](WorkProgress& progress) {
        progress.setFraction(0.5);
        // In the first run `mayEnd` stays false, so only the exception thrown after Escape can end
        // this loop. In the second run the flag ends it.
        for (; !mayEnd; std::this_thread::yield()) progress.throwIfCancelled();
    };
    inNextDialog([this](wxDialog&) { press(WXK_ESCAPE); });
    EXPECT_FALSE(runWithProgress(frame, "Export", work));

    inNextDialog([&](wxDialog& dialog) {
        EXPECT_TRUE(runUntil([&] { return findIn<wxGauge>(dialog)->GetValue() == 50; }));
        mayEnd = true;
    });
    EXPECT_TRUE(runWithProgress(frame, "Export", work));
}

TEST_F(WorkWithProgress, LeavesTheWindowsAliveUntilItHasNoticedTheAbort) {
    std::atomic<bool> mayEnd = false;
    const auto work = [&](WorkProgress& progress) {
        // Ignores the abort until the flag is set, like a worker in the middle of a long step.
        for (; !mayEnd; std::this_thread::yield()) continue;
        progress.throwIfCancelled();
    };
    inNextDialog([&](wxDialog& dialog) {
        press(WXK_ESCAPE);
        // The dialog has to stay and say that it is aborting, because the worker still uses
        // variables of this function.
        EXPECT_TRUE(runUntil([&] { return wxWindow::FindWindowByLabel(wxS("Aborting..."), &dialog); }));
        mayEnd = true;
    });
    EXPECT_FALSE(runWithProgress(frame, "Export", work));
}

TEST_F(WorkWithProgress, IsLeftToADiskThatNeverAnswers) {
    EXPECT_EQ(runUnlessAborted(frame, "Open", [] { return 5; }), 5);
    const auto fail = []() -> int { throw quor::InternalException("Unreadable"); };
    EXPECT_THROW(runUnlessAborted(frame, "Open", fail), quor::InternalException);

    std::promise<int> disk;
    // The lambda owns its share of the future, so a worker that was left behind doesn't depend on
    // the local variables of this test.
    const auto read = [answer = disk.get_future().share()] { return answer.get(); };
    inNextDialog([this](wxDialog&) { press(WXK_ESCAPE); });
    EXPECT_FALSE(runUnlessAborted(frame, "Open", read));
    // Lets the abandoned read return, since its thread would otherwise wait for the answer for
    // good.
    disk.set_value(5);
}

} // namespace
