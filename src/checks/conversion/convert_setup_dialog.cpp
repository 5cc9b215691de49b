/*
 * Runs a conversion as a task and shows its progress in a page with two buttons. While the task
 * runs only Cancel is enabled, and afterwards only OK. The result is stored when the task
 * finishes, so callers read it after that.
 */
#include "checks/conversion/convert_setup_dialog.h"

#include "checks/conversion/setup_conversion_task.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/task_progress_page.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/layout/sizer_chain.h"

ConvertSetupDialog::ConvertSetupDialog(wxWindow* parent, const quor::String& title)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      page(new TaskProgressPage(this)),
      okButton(qwx::createOkButton(this)),
      cancelButton(qwx::createCancelButton(this)) {
    okButton->Disable();
    cancelled.connect(this, &ConvertSetupDialog::stop);
    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(okButton).add(cancelButton);
    auto content = qwx::SizerChain::vertical();
    content.add(page, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {400, 500}, "ConvertSetupDialog/geometry");
}

// Closing the dialog in any way cancels a running conversion.
ConvertSetupDialog::~ConvertSetupDialog() {
    stop();
}

void ConvertSetupDialog::startConversion(const Setup& source, uint16_t targetType, bool resizes) {
    // If this throws, the buttons and the page are still unchanged.
    task = std::make_shared<SetupConversionTask>(source, targetType, resizes);
    showRunning(true);
    page->attachTask(task);
    // Connected before the start, so that a quick end can't be missed.
    task->finished.connect(this, [this] {
        // OK is enabled even after a failure, so the result may be null when the dialog closes.
        result = task->convertedSetup();
        showRunning(false);
        if (result) page->output->ShowPosition(0); // the most important messages are at the top
        okButton->SetFocus();
    });
    task->start();
}

void ConvertSetupDialog::showRunning(bool isRunning) {
    okButton->Enable(!isRunning);
    cancelButton->Enable(isRunning);
    SetCursor(isRunning ? wxCursor(wxCURSOR_WAIT) : wxNullCursor);
}

void ConvertSetupDialog::stop() {
    // There is no task before startConversion.
    if (task) task->cancel();
}
