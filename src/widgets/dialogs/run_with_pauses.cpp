/*
 * Shows a modal dialog and queues the work as an event for it, so that the work runs on the UI
 * thread inside `ShowModal`.
 */
#include "widgets/dialogs/run_with_pauses.h"

#include <chrono>
#include <exception>

#include <wx/evtloop.h>

#include "framework/base/exception.h"
#include "widgets/dialogs/progress_dialog.h"

bool runWithPauses(wxWindow* window, const quor::String& caption,
                   const std::function<void(const WorkPause&)>& work) {
    using Clock = std::chrono::steady_clock;
    constexpr auto unnoticed = std::chrono::milliseconds(40);
    qwx::ProgressDialog dialog(window, caption);
    Clock::time_point lastPause; // long ago, so that the first pause shows the dialog
    bool isAborted = false;
    const WorkPause pause = [&](double fraction) {
        // Calls that come within 40 ms of the last pause return at once, so work may call this in
        // a tight loop.
        if (Clock::now() - lastPause < unnoticed) return;
        dialog.setProgress(fraction);
        wxEventLoopBase::GetActive()->Yield(true);
        lastPause = Clock::now();
        isAborted = !dialog.IsModal();
        if (isAborted) throw quor::OperationAbortedException();
    };
    bool isDone = false;
    std::exception_ptr failure;
    // Runs the work within the dialog's event loop, so that closing all dialogs ends it.
    dialog.CallAfter([&] {
        try {
            work(pause);
            // Work that swallows the exception thrown by `pause` still counts as aborted.
            isDone = !isAborted;
        } catch (...) {
            // Keeps the exception until `ShowModal` has returned, as it must not pass through the
            // event loop.
            failure = std::current_exception();
        }
        if (dialog.IsModal()) dialog.accept();
    });
    dialog.ShowModal();
    try {
        if (failure) std::rethrow_exception(failure);
        return isDone;
    } catch (const quor::OperationAbortedException&) {
        return false;
    }
}
