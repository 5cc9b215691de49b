/*
 * Asks the user before captured records are lost, and offers to save those that an earlier run
 * left behind. The questions about clearing and leaving share one dialog, which the user can
 * switch off through a check box. Left captures are opened first, under a dialog that can be
 * aborted, and then offered one after the other. Each of them ends up saved, discarded or kept for
 * later.
 */
#include "can/ports/lost_capture_questions.h"

#include "can/ports/can_ports_manager.h"
#include "can/ports/capture_file.h"
#include "can/ports/capture_saving.h"
#include "can/ports/clear_capture_setting.h"
#include "can/ports/left_captures.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "framework/services/message_suppression.h"
#include "framework/services/temporary_files.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/run_unless_aborted.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/modal_dialogs.h"

using quor::String;
using quor::translate;

namespace {

// Returns true if the records may go: the user pressed the action's button, or the questions are
// switched off. Cancel is the default button, so pressing Enter by mistake loses nothing.
bool confirmLoss(wxWindow* window, const String& action, const String& question) {
    if (!confirmClearCanCapture()) return true;
    qwx::TaskDialog dialog(window,
                           {.title = action,
                            .icon = FindThemedPng("question.48x48"),
                            .mainInstruction = question,
                            .content = translate("Unsaved records will be lost."),
                            .buttons = {{.id = wxID_YES, .label = action, .icon = FindThemedPng("delete")},
                                        {.id = wxID_CANCEL, .flags = qwx::DialogButton::Default}},
                            .checkBoxLabel = translate("Don't ask again")});
    auto* const hint =
        new qwx::Label(dialog.footer, translate("Reset in Preferences > General > Confirmations."));
    dialog.footer->GetSizer()->Add(hint, 0, wxLEFT | wxRIGHT | wxBOTTOM, qwx::defaultBorder());
    // The hint was added after the dialog had been laid out, so its size has to be computed again
    // to make room for it.
    dialog.GetSizer()->SetSizeHints(&dialog);
    if (dialog.ShowModal() != wxID_YES) return false;
    // Stored only after the user has agreed. Ticking the box and then cancelling leaves the
    // question switched on.
    if (dialog.isChecked()) setConfirmClearCanCapture(quor::appSettings(), false);
    return true;
}

// Returns wxID_SAVEAS, wxID_NO to discard, or wxID_CANCEL to decide later.
int askAboutLeft(wxWindow* window, const LeftCapture& capture) {
    const qwx::TaskDialogDescription description{
        .title = wxGetTopLevelParent(window)->GetLabel(),
        .mainInstruction = translate("Save What %0 Captured?").arg(capture.port),
        .content = translate("%0 was ended before the capture was saved (%1, %2).")
                       .arg(String(quor::product::title))
                       .arg(quor::sizeText(quor::getFileSize(capture.path)))
                       .arg(quor::fileTimeText(quor::getFileModifiedTime(capture.path))),
        .commandLinks = {{.id = wxID_SAVEAS,
                          .label = translate("Save As..."),
                          .icon = FindThemedPng("saveas"),
                          .note = translate("CAN Ports & Activity can open the file.")},
                         {.id = wxID_NO,
                          .label = translate("Discard"),
                          .icon = FindThemedPng("close"),
                          .note = translate("The captured records will be lost.")}},
        .buttons = {{.id = wxID_CANCEL, .label = translate("Later")}},
    };
    return qwx::TaskDialog(window, description).ShowModal();
}

// Returns false if no file was chosen or the export didn't succeed. The scratch file must then be
// kept, as it still holds the only copy.
bool saveLeft(wxWindow* window, const LeftCapture& capture) {
    qwx::FileDialogOptions dialog{.message = translate("Save Capture"),
                                  .wildcard = translate(captureFileFilter),
                                  .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT};
    return askForCaptureFile(window, dialog) &&
           exportWithProgress(window, {capture.file, dialog.path, canmonitor::ExportFormat::Qcap});
}

void offerLeft(wxWindow* window, const LeftCapture& capture) {
    // Asks again after a save that was cancelled or has failed, so that the user can still choose
    // another file, discard or postpone. When the modal dialogs are being ended, the loop stops
    // and the scratch file stays.
    while (!qwx::areModalDialogsEnding()) {
        const int answer = askAboutLeft(window, capture);
        if (answer == wxID_CANCEL) return;
        if (answer == wxID_SAVEAS && !saveLeft(window, capture)) continue;
        // Reached only after a discard or a successful save; the other answers have left or
        // repeated the loop by now.
        quor::deleteFile(capture.path);
        return;
    }
}

} // namespace

bool confirmClearingCapture(wxWindow* window, size_t portNumber) {
    return confirmLoss(window, translate("Clear Capture"), translate("Clear CAN%0 capture?").arg(portNumber));
}

bool confirmLeavingCaptures(wxWindow* window, const CanPortsManager& ports) {
    String names;
    for (size_t index = 0; index < ports.portCount(); ++index) {
        const auto capture = ports.captureFile(index);
        if (!capture || !capture->hasUnsavedRecords()) continue;
        if (!names.empty()) names += ", ";
        // Indexes start at 0 and port names at 1: unsaved records at the indexes 0 and 2 give
        // "CAN1, CAN3".
        names += String("CAN%0").arg(index + 1);
    }
    if (names.empty() || !confirmClearCanCapture()) return true;
    // A script decides beforehand what happens to unsaved files.
    const quor::FileHandlingFlags files = quor::activeFileHandlingFlags();
    // Without the flag to prompt, no dialog may appear: the captures are given up if the flags say
    // to discard modified files, otherwise the answer is false.
    if (!has(files, quor::FileHandlingFlags::PromptSaveModified))
        return has(files, quor::FileHandlingFlags::DiscardModifiedFiles);
    return confirmLoss(window, translate("Discard Capture"),
                       translate("Discard what %0 captured?").arg(names));
}

void offerLeftCaptures(wxWindow* window) {
    const quor::LeftTemporaryFiles left(scratchCapturePattern);
    // With messages suppressed nobody could answer, so the files aren't even opened. That matters,
    // since opening deletes those without records.
    if (left.paths().empty() || quor::MessageSuppression::isActive()) return;
    const auto captures = runUnlessAborted(window, translate("Open Capture"),
                                           [paths = left.paths()] { return openLeftCaptures(paths); });
    // No result, as after an abort, counts as an empty list, so nothing is offered.
    for (const LeftCapture& capture : captures.value_or(std::vector<LeftCapture>()))
        offerLeft(window, capture);
}
