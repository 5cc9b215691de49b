#include "can/ports/lost_capture_questions.h"

#include "can/ports/can_ports_manager.h"
#include "can/ports/capture_file.h"
#include "can/ports/clear_capture_setting.h"
#include "framework/base/translate.h"
#include "framework/services/file_handling.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/layout/sizer_chain.h"

using quor::String;
using quor::translate;

namespace {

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
    dialog.GetSizer()->SetSizeHints(&dialog);
    if (dialog.ShowModal() != wxID_YES) return false;
    if (dialog.isChecked()) setConfirmClearCanCapture(quor::appSettings(), false);
    return true;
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
        names += String("CAN%0").arg(index + 1);
    }
    if (names.empty() || !confirmClearCanCapture()) return true;
    // A script says beforehand what becomes of what isn't saved.
    const quor::FileHandlingFlags files = quor::activeFileHandlingFlags();
    if (!has(files, quor::FileHandlingFlags::PromptSaveModified))
        return has(files, quor::FileHandlingFlags::DiscardModifiedFiles);
    return confirmLoss(window, translate("Discard Capture"),
                       translate("Discard what %0 captured?").arg(names));
}
