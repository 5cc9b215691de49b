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
    Clock::time_point lastPause; // the dialog shows itself in the first one
    const WorkPause pause = [&](double fraction) {
        if (Clock::now() - lastPause < unnoticed) return;
        dialog.setProgress(fraction);
        wxEventLoopBase::GetActive()->Yield(true);
        lastPause = Clock::now();
        if (!dialog.IsModal()) throw quor::OperationAbortedException();
    };
    std::exception_ptr failure;
    // The dialog's own loop runs the work: whoever has to end all dialogs ends the work with it.
    dialog.CallAfter([&] {
        try {
            work(pause);
        } catch (...) {
            failure = std::current_exception();
        }
        if (dialog.IsModal()) dialog.accept();
    });
    dialog.ShowModal();
    try {
        if (failure) std::rethrow_exception(failure);
        return true;
    } catch (const quor::OperationAbortedException&) {
        return false;
    }
}
