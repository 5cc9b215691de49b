#include "can/ports/capture_saving.h"

#include <wx/weakref.h>
#include <wx/window.h>

#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_with_progress.h"

using quor::String;
using quor::translate;

namespace {

/// Returns a warning about records that aren't in the exported file; empty if all are.
String missingRecordsText(const canmonitor::MissingRecords& missing) {
    quor::StringList lines;
    if (missing.overwritten > 0)
        lines.push_back(
            translate("The capture was full: its first %0 records were overwritten and aren't in the file.")
                .arg(missing.overwritten));
    if (missing.damaged > 0)
        lines.push_back(translate("Damaged records were left out: %0").arg(missing.damaged));
    return quor::join(lines, "\n");
}

} // namespace

bool askForCaptureFile(wxWindow* window, qwx::FileDialogOptions& dialog) {
    constexpr const char* kind = "asc";
    dialog.directory = quor::getLastFolder(kind, {});
    if (!dialog.show(window)) return false;
    quor::setLastFolder(kind, dialog.directory);
    return true;
}

bool exportWithProgress(wxWindow* window, const canmonitor::ExportTask& task) {
    const wxWeakRef<wxWindow> stays(window);
    String failure;
    canmonitor::MissingRecords missing;
    bool isDone = false;
    try {
        isDone = runWithProgress(window, translate("Export CAN Capture"), [&](quor::WorkProgress& progress) {
            progress.setMessage(translate("Exporting captured records..."));
            missing = canmonitor::exportCapture(task, progress);
        });
    } catch (const std::exception& reason) {
        failure = translate("Export failed.\n%0").arg(reason.what());
    } catch (...) {
        failure = translate("Export failed because of an unexpected error.");
    }
    if (!stays) return isDone;
    if (!failure.empty()) showErrorMessageBox(failure, window);
    const String text = missingRecordsText(missing);
    if (isDone && !text.empty()) showAppMessageBox(text, wxOK | wxICON_WARNING, window);
    return isDone;
}
