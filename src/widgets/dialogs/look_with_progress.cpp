#include "widgets/dialogs/look_with_progress.h"

#include "framework/base/translate.h"
#include "widgets/dialogs/run_unless_aborted.h"

quor::QuickLook lookWithProgress(wxWindow* window, const quor::String& path) {
    const auto look = [path](quor::WorkProgress& progress) {
        progress.setMessage(path);
        return quor::look(path);
    };
    return runUnlessAborted(window, quor::translate("Looking for the file"), look)
        .value_or(quor::QuickLook());
}
