/*
 * Checks work that shares its thread with the windows and lets them answer only when it calls
 * `pause`. The result is true when the work has run to its end and false when it was aborted or
 * never started; exceptions reach the caller.
 */
#include "widgets/dialogs/run_with_pauses.h"

#include <wx/dialog.h>
#include <wx/modalhook.h>

#include "framework/base/exception.h"
#include "support/modal_dialog_test.h"

namespace {

class WorkWithPauses : public ModalDialogTest {};

TEST_F(WorkWithPauses, LetsTheWindowsAnswer) {
    bool isAnswered = false;
    // The call is only queued, so the loop below ends only if `pause` handles events.
    frame->CallAfter([&] { isAnswered = true; });
    EXPECT_TRUE(runWithPauses(frame, "Export", [&](const WorkPause& pause) {
        while (!isAnswered) pause(0.5);
    }));
    const auto fail = [](const WorkPause&) { throw quor::InternalException("Disk full"); };
    EXPECT_THROW(runWithPauses(frame, "Export", fail), quor::InternalException);
}

TEST_F(WorkWithPauses, EndsWhenTheUserAborts) {
    const auto work = [this](const WorkPause& pause) {
        const auto isShown = [] {
            auto* const dialog = dynamic_cast<wxDialog*>(wxTopLevelWindows.GetLast()->GetData());
            return dialog && dialog->IsActive();
        };
        while (!isShown()) pause(0.5);
        press(WXK_ESCAPE);
        while (true) pause(0.5);
    };
    EXPECT_FALSE(runWithPauses(frame, "Export", work));
}

TEST_F(WorkWithPauses, IsNotDoneWhenItNeverBegan) {
    class EndsAllDialogs : public wxModalDialogHook {
        // A hook that returns anything but `wxID_NONE` makes `ShowModal` return that value without
        // showing the dialog, so the work is never begun.
        int Enter(wxDialog*) override { return wxID_CANCEL; }
    } hook;
    hook.Register();
    EXPECT_FALSE(runWithPauses(frame, "Export", [](const WorkPause&) {}));
    hook.Unregister();
}

} // namespace
