/*
 * Runs work on a second thread and blocks the caller until it has ended. Quick work shows no
 * window; for longer work a modal dialog polls the shared progress object on a timer. An abort is
 * a request set in that object, and the result or exception comes back through the future.
 */
#include "widgets/dialogs/run_with_progress.h"

#include <future>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "widgets/dialogs/progress_dialog.h"
#include "widgets/windows/anim_timer.h"

using namespace std::chrono_literals;

namespace {

/// Work on a worker, which is cancelled when this object is destroyed.
class RunningWork {
  public:
    // The thread keeps references to this object and to `work`, so neither may move or go away
    // while it runs.
    explicit RunningWork(const std::function<void(quor::WorkProgress&)>& work)
        : result(std::async(std::launch::async, [this, &work] { work(progress); })) {}
    ~RunningWork() { progress.cancel(); }

    bool endsWithin(std::chrono::milliseconds time) const {
        return result.wait_for(time) == std::future_status::ready;
    }

    // Declared before `result`, so that it exists before the thread starts and is destroyed after
    // the thread has ended.
    quor::WorkProgress progress;
    std::future<void> result; // its destructor waits for the worker, which uses `progress`
};

/// Stays open until the work has ended, even after "Abort".
class RunningWorkDialog final : public qwx::ProgressDialog {
  public:
    RunningWorkDialog(wxWindow* parent, const quor::String& caption, quor::WorkProgress& progress,
                      bool takesEscape)
        : ProgressDialog(parent, caption), progress(progress) {
        SetName(wxS("RunningWork"));
        Bind(wxEVT_CHAR_HOOK, [takesEscape](wxKeyEvent& event) {
            // An event that isn't skipped stops here, so Escape doesn't reach the dialog.
            event.Skip(takesEscape || event.GetKeyCode() != WXK_ESCAPE);
        });
    }

    // Leaves out the base method, so that the dialog stays until a tick finds the work ended.
    void abort() override {
        progress.cancel();
        setStatus(quor::translate("Aborting..."));
    }

  private:
    quor::WorkProgress& progress;
};

void showUntilEnded(wxWindow* window, const quor::String& caption, RunningWork& work, bool takesEscape) {
    RunningWorkDialog dialog(window, caption, work.progress, takesEscape);
    const auto show = [&] {
        dialog.setProgress(work.progress.fraction());
        dialog.setMessage(work.progress.message());
    };
    show();
    const auto clock = qwx::AnimTimer::instance();
    clock->tick.connect(&dialog, [&] {
        if (work.endsWithin(0ms))
            dialog.accept();
        else
            show();
    });
    if (dialog.ShowModal() != wxID_OK) work.progress.cancel();
}

} // namespace

bool runWithProgress(wxWindow* window, const quor::String& caption,
                     const std::function<void(quor::WorkProgress&)>& work,
                     std::chrono::milliseconds unnoticed) {
    RunningWork running(work);
    const bool mayTypeOn = unnoticed >= 1s;
    if (!running.endsWithin(unnoticed)) showUntilEnded(window, caption, running, !mayTypeOn);
    try {
        // Waits if the dialog was closed early, and rethrows what the work threw.
        running.result.get();
        return true;
    } catch (const quor::OperationAbortedException&) {
        return false;
    }
}
