/*
 * Leads a device task from the choice of a display to the report of its outcome, on two pages of
 * one window. `start` lets the derived class make the task, shows the progress page and starts the
 * task; the task's `finished` signal then posts `finish`, which turns the cancel button into a
 * close button. While `task` is set, `cancel` and a close that can be vetoed leave the window
 * open. Questions and derived code may run event loops of their own, so `start` and `finish` check
 * afterwards that the dialog still exists.
 */
#include "devices/dialogs/device_task_dialog.h"

#include "devices/device_list_ui.h"
#include "devices/tasks/driver_controller.h"
#include "framework/base/translate.h"
#include "framework/services/message_suppression.h"
#include "setup/panels/setup_keys.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/dialogs/task_progress_page.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/layout/page_container.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;

bool AbortQuestion::ask(wxTopLevelWindow& window, const quor::Signal<>* ended) const {
    qwx::TaskDialog dialog(&window, {.title = window.GetTitle(),
                                     .icon = FindThemedPng("warning.48x48"),
                                     .mainInstruction = translate(heading),
                                     .content = translate(text),
                                     .commandLinks = {{.id = wxID_ABORT,
                                                       .label = translate(label),
                                                       .icon = FindThemedPng("cross"),
                                                       .note = translate(note)}},
                                     .buttons = {{.id = wxID_CANCEL,
                                                  .label = translate("Cancel"),
                                                  .flags = qwx::DialogButton::Default}}});
    // Ends the question with a cancel, so `ask` returns false when the task is over before the
    // user has answered.
    if (ended) ended->connect(&dialog, [&dialog] { dialog.cancel(); });
    return dialog.ShowModal() == wxID_ABORT;
}

DeviceTaskDialog::DeviceTaskDialog(wxWindow* parent, Display::DriverController& controller,
                                   const Description& description)
    : Dialog(parent, translate(description.title), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             description.name),
      pages(new qwx::PageContainer(this)),
      optionsPage(new qwx::Panel(pages)),
      deviceList(new DeviceListUI(optionsPage, controller.deviceModel(), description.isForSetup)),
      progressPage(new TaskProgressPage(pages)),
      actionButton(quor::withHelpId(description.actionKey,
                                    new qwx::Button(this, FindThemedPng(description.actionIcon)))),
      cancelButton(quor::withHelpId(description.cancelKey, qwx::createCancelButton(this))),
      description(description),
      controller(&controller) {
    setDestroyWhenEnded(true);
    pages->addPage(optionsPage);
    pages->addPage(progressPage);
    deviceList->selectionChanged.connect(this, &DeviceTaskDialog::updateActionButton);
    deviceList->deviceActivated.connect(this, &DeviceTaskDialog::start);
    actionButton->clicked.connect(this, &DeviceTaskDialog::start);
}

DeviceTaskDialog::~DeviceTaskDialog() {
    // `deviceList` is a child window and still exists here, so a late change of its selection
    // would call `updateActionButton` on a dialog that is partly gone.
    deviceList->selectionChanged.disconnect(this);
    if (task) task->cancel();
}

void DeviceTaskDialog::layOut(const std::vector<wxWindow*>& options) {
    auto* const heading = new qwx::LabelDivider(optionsPage, translate("Display Selection"));
    if (description.headingKey) quor::AssignHelpId(description.headingKey, heading);
    auto page = qwx::SizerChain::vertical();
    page.add(heading, 0, wxEXPAND).add(deviceList, 1, wxEXPAND);
    for (wxWindow* const option : options) page.add(option, 0, wxEXPAND);
    optionsPage->SetSizer(page.add(new qwx::LabelDivider(optionsPage), 0, wxEXPAND).build());

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(actionButton).add(cancelButton);
    auto content = qwx::SizerChain::vertical();
    content.add(pages, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {380, 420}, description.geometryKey);
    actionButton->SetDefault();
    deviceList->grid->SetFocus();
    // Calls the virtual `accepts`, so it has to run from the derived class's constructor: during
    // this class's own constructor the call would reach the default, which accepts each device.
    updateActionButton();
}

// Once the progress page is shown this is false, so activating a device or clicking again can't
// begin a second task. It is also false when the controller is gone.
bool DeviceTaskDialog::canStart() const {
    const Display::DriverFactoryPtr device = deviceList->selectedDevice();
    return controller && pages->currentPage() == optionsPage && device && accepts(*device);
}

void DeviceTaskDialog::updateActionButton() {
    const Display::DriverFactoryPtr device = deviceList->selectedDevice();
    deviceList->setObjection(!device || accepts(*device)
                                 ? quor::String()
                                 : translate("Not possible with a %0").arg(device->name()));
    actionButton->Enable(canStart());
}

void DeviceTaskDialog::start() {
    // `createTask` may open dialogs, and their event loops could deliver another click;
    // `isStarting` turns that second start away while `task` isn't set yet.
    if (isStarting || !canStart()) return;
    const Display::DriverFactoryPtr device = deviceList->selectedDevice();
    const quor::Guard self(this);
    std::shared_ptr<Display::Task> made;
    isStarting = true;
    const quor::GuardedPtr<Display::DriverController> maker = controller;
    runGuarded(this, [&] {
        const Display::DriverController::Asker asker(*maker, this, device);
        made = createTask(*maker);
    });
    if (!self.isAlive()) return;
    isStarting = false;
    // `made` is also null after an exception in `createTask`. The user then stays on the options
    // page and can try again.
    if (!made || hasEnded()) return;
    task = made;
    // Comes first, as `finish` needs the page's counts of messages.
    progressPage->attachTask(task);
    // `finish` is posted, so that open questions about the task close first.
    task->finished.connect(this, [this] { qwx::App::postToMainThread(this, [this] { finish(); }); });
    pages->showPage(progressPage);
    progressPage->output->SetFocus(); // here, Enter does nothing, and Escape reaches the dialog
    updateActionButton();
    task->start();
}

void DeviceTaskDialog::finish() {
    // Taking the task out first makes `isRunning` false, so from here on `cancel` and `onClose`
    // close the dialog; the local pointer keeps the task alive for `taskSucceeded`.
    const std::shared_ptr<Display::Task> ended = std::move(task);
    const bool hasSucceeded = ended->state() == Display::Task::State::Completed;
    const quor::Guard self(this);
    const bool isWatched = IsActive(); // read now, as `taskSucceeded` may open a dialog
    // `runGuarded` returns true if it caught an exception. If the task completed but
    // `taskSucceeded` threw, `isDone` is false and `hasFailed` true, which gives the error icon
    // and the error help key. A task that ended neither completed nor failed, as after a cancel,
    // gets the same help key but the page's own icon.
    const bool isDone = hasSucceeded && !runGuarded(this, [&] { taskSucceeded(*ended); });
    if (!self.isAlive()) return;
    isReported = true;
    offerMainKey(*this, "actions/uploadToDisplay"); // so that the user can send the setup again
    const bool hasFailed = hasSucceeded ? !isDone : ended->state() == Display::Task::State::Failed;
    cancelButton->setIcon(hasFailed ? FindThemedPng("error") : progressPage->summaryIcon());
    quor::AssignHelpId(isDone ? description.closeOkKey : description.closeErrorKey, cancelButton);
    // Not earlier, as a second Enter would have cancelled the running task.
    cancelButton->SetDefault();
    if (isWatched || IsActive())
        cancelButton->SetFocus();
    else
        Bind(wxEVT_ACTIVATE, &DeviceTaskDialog::onReturn, this);
    Layout();
}

/// Moves the focus to the button when the user returns from another window, so that Enter closes the dialog.
void DeviceTaskDialog::onReturn(wxActivateEvent& event) {
    event.Skip();
    if (!event.GetActive()) return;
    Unbind(wxEVT_ACTIVATE, &DeviceTaskDialog::onReturn, this);
    cancelButton->SetFocus();
}

void DeviceTaskDialog::cancel() {
    if (!task) return Dialog::cancel();
    // The dialog stays open, as `finish` still has to report the outcome; a further call after
    // that closes it.
    task->cancel();
}

// Without a task, or when the close can't be vetoed, the dialog closes at once. Otherwise the
// close is vetoed even if the user agrees to abort: that only cancels the task, and the window has
// to be closed again after `finish`.
void DeviceTaskDialog::onClose(wxCloseEvent& event) {
    // The task may end during the question, and the dialog may be destroyed.
    const std::shared_ptr<Display::Task> running = task;
    if (!running || !event.CanVeto()) return Dialog::onClose(event);
    event.Veto();
    if (running->state() != Display::Task::State::Running) return; // `finish` is about to be called
    // A script that closes the dialog can't answer a question.
    if (quor::MessageSuppression::isActive() || description.abortQuestion.ask(*this, &running->finished))
        running->cancel();
}
