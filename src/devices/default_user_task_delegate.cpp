/*
 * Puts a task's questions to the user in modal dialogs and turns the button that closed them into
 * the task's result. taskQuestion() builds a question from the choices made by taskChoice(), and
 * answerOf() shows it and maps the ids: wxID_OK proceeds, wxID_IGNORE skips, and anything else
 * cancels, so new choices must use these ids. The only state that outlasts a call here is the
 * application setting that turns off the question about erasing. Saving the setup is left to
 * SetupSaver, and the two reports are plain message boxes.
 */
#include "devices/default_user_task_delegate.h"

#include "devices/display_commands.h"
#include "devices/firmware_file.h"
#include "exchange/setup_saver.h"
#include "framework/base/byte_size.h"
#include "framework/base/product.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/services/message_suppression.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"

using quor::String;
using quor::translate;

namespace {

// The id decides what the choice means to answerOf(). The label and the note must already be
// translated.
qwx::DialogButton taskChoice(int id, const String& label, const String& note, const char* icon) {
    return {.id = id, .label = label, .icon = FindThemedPng(icon), .note = note};
}

// Translates the heading itself, so callers pass the English literal, whereas `text` must arrive
// translated.
qwx::TaskDialogDescription taskQuestion(const UserTask& task, const char* heading, const String& text,
                                        const char* icon, std::vector<qwx::DialogButton> choices) {
    return {
        .title = task.title,
        .icon = FindThemedPng(icon),
        .mainInstruction = translate(heading),
        .content = text,
        .commandLinks = std::move(choices),
        // Cancel is the default button, as the Enter that started the task may still be pressed.
        .buttons = {{.id = wxID_CANCEL, .label = translate("Cancel"), .flags = qwx::DialogButton::Default}}};
}

// While messages are suppressed, the dialog isn't shown, so nothing waits in ShowModal() for an
// answer. The heading is kept as the last message, and the task is cancelled rather than continued
// without consent.
UserTaskResult answerOf(qwx::TaskDialog& dialog, const String& heading) {
    if (quor::MessageSuppression::isActive()) {
        quor::MessageSuppression::setLastMessage(heading);
        return UserTaskResult::Cancel;
    }
    const int answer = dialog.ShowModal();
    if (answer == wxID_IGNORE) return UserTaskResult::Skip;
    // Closing the dialog in another way yields neither id and so counts as Cancel.
    return answer == wxID_OK ? UserTaskResult::Proceed : UserTaskResult::Cancel;
}

// For questions that need nothing but the answer. Those that read the check box or close the
// dialog from a signal create it themselves and call answerOf().
UserTaskResult askAboutTask(const UserTask& task, const qwx::TaskDialogDescription& question) {
    qwx::TaskDialog dialog(task.parent, question);
    return answerOf(dialog, question.mainInstruction);
}

// Builds the choice that starts the update. `available` must have a version, as the label contains
// it. The display's own version may be missing, and the note is then empty. With firmware 1.2 on
// the display and 1.3 in the file, the label ends in "Firmware to 1.3" and the note reads "From
// current version: 1.2".
qwx::DialogButton updateChoice(const Display::DeviceInfo& display,
                               const Display::FirmwareFileInfo& available) {
    const auto decoded = [](const std::string& text) { return String(quor::fromAnsi(text)); };
    String note;
    if (display.firmware) note = translate("From current version: %0").arg(decoded(display.firmware->text));
    return taskChoice(wxID_OK,
                      translate("Update %0 Firmware to %1")
                          .arg(decoded(display.model))
                          .arg(decoded(available.version.value().text)),
                      note, "tick");
}

} // namespace

UserTaskResult DefaultUserTaskDelegate::promptSaveSetup(const UserTask& task) {
    return SetupSaver::instance().promptSave(task);
}

// Waits until `connected` is emitted or the user cancels. An emission before this call goes
// unnoticed, so a caller has to find out first whether a display is already there.
UserTaskResult DefaultUserTaskDelegate::waitForDisplayConnection(const UserTask& task,
                                                                 const quor::Signal<>& connected) {
    auto question = taskQuestion(
        task, "Waiting for Display Connection...",
        translate("A display must be connected to this PC before continuing."), "connect.48x48",
        {taskChoice(wxID_CANCEL, translate("Cancel"), translate("Cancel the operation."), "cross")});
    // The command link already offers Cancel, so the button that taskQuestion() adds is removed,
    // and the footer is hidden with it.
    question.buttons.clear();
    question.showSeparator = question.showFooter = false;
    qwx::TaskDialog dialog(task.parent, question);
    // Has to be connected before answerOf(), which blocks in ShowModal() until the dialog closes.
    connected.connect(&dialog, [&dialog] { dialog.accept(); });
    return answerOf(dialog, question.mainInstruction);
}

UserTaskResult DefaultUserTaskDelegate::confirmEraseLog(const UserTask& task) {
    constexpr const char* key = "ShowLogEraseMessages";
    // Comes before the check for suppressed messages in answerOf(), so a user who turned the
    // question off gets Proceed even while messages are suppressed.
    if (!quor::appSettings().getValue(key, true).toBool()) return UserTaskResult::Proceed;
    auto question = taskQuestion(
        task, "Logged data will be erased",
        translate("This operation will erase all logged data from the device.  Continue?"), "connect.48x48",
        {taskChoice(wxID_OK, translate("Erase Log"), translate("Erase the log and continue."), "delete")});
    question.checkBoxLabel = translate("Don't show this message again");
    qwx::TaskDialog dialog(task.parent, question);
    const UserTaskResult answer = answerOf(dialog, question.mainInstruction);
    // Stored only after Proceed: ticking the box and then cancelling must not let later erasures
    // go ahead unasked. The setting means "show", so a ticked box stores false.
    if (answer == UserTaskResult::Proceed) quor::appSettings().setValue(key, !dialog.isChecked());
    return answer;
}

UserTaskResult DefaultUserTaskDelegate::confirmDisplayTypeMismatch(const UserTask& task,
                                                                   const Display::DeviceInfo& display,
                                                                   uint16_t setupType) {
    const DisplayTypeInfo& type = displayTypeInfo(setupType);
    const String model = display.model;
    // Compares names, so a type that shares the unknown type's name also gets the text that leaves
    // the setup's type out.
    const String text =
        type.name == displayTypeInfo(DISPLAY_UNKNOWN).name
            ? String(translate("The setup may not be compatible with the %0 display.").arg(model))
            : String(translate("The %0 setup may not be compatible with the %1 display.")
                         .arg(String(type.name))
                         .arg(model));
    return askAboutTask(
        task,
        taskQuestion(task, "The display type does not match the setup", text, "warning.48x48",
                     {taskChoice(wxID_OK, translate("Continue Anyway"),
                                 translate("The setup will be uploaded but may not function correctly."),
                                 "warning")}));
}

// The only question built here that can be answered with Skip, so its callers have to tell three
// results apart.
UserTaskResult DefaultUserTaskDelegate::offerFirmwareUpdate(const UserTask& task,
                                                            const Display::DeviceInfo& display,
                                                            const Display::FirmwareFileInfo& available) {
    const qwx::DialogButton skip =
        taskChoice(wxID_IGNORE, translate("Continue Without Update"),
                   translate("Some setup features may not work correctly"), "warning");
    return askAboutTask(
        task, taskQuestion(task, "Firmware update available",
                           translate("A firmware update is recommended to ensure correct operation"),
                           "cog.48x48", {updateChoice(display, available), skip}));
}

// Offers no way to continue without the update: the answer is Proceed or Cancel.
UserTaskResult DefaultUserTaskDelegate::confirmRequiredFirmwareUpdate(
    const UserTask& task, const Display::DeviceInfo& display, const Display::FirmwareFileInfo& available) {
    String text = translate("A firmware update is required");
    // Without a known current version, the longer text explains why it is missing, and
    // updateChoice() leaves its note empty.
    if (!display.firmware)
        text = translate(
                   "The display is running a legacy bootloader version which means\n"
                   "that %0 can not detect the current firmware version.\n\n"
                   "The firmware will reprogrammed following this operation.\n\n"
                   "To avoid this message, the bootloader can be upgraded by %1.")
                   .arg(String(quor::product::title))
                   .arg(String(quor::product::maker));
    return askAboutTask(task, taskQuestion(task, "Firmware will be updated", text, "cog.48x48",
                                           {updateChoice(display, available)}));
}

// Doesn't compare the two byte counts; whether the question is needed is the caller's decision.
UserTaskResult DefaultUserTaskDelegate::confirmSetupMemory(const UserTask& task, uint64_t needed,
                                                           uint64_t available) {
    const String text = translate(
                            "This setup may require more memory (%0)\nthan the display has available (%1)\n\n"
                            "Consider reducing the number of unique fonts/sizes used in the setup.")
                            .arg(quor::formatByteSize(needed))
                            .arg(quor::formatByteSize(available));
    return askAboutTask(
        task, taskQuestion(task, "Setup may exceed available RAM", text, "warning.48x48",
                           {taskChoice(wxID_OK, translate("Proceed Anyway"),
                                       translate("This may cause unpredictable behaviour on some pages."),
                                       "upload")}));
}

void DefaultUserTaskDelegate::reportSetupNotOpen(const UserTask& task) {
    showErrorMessageBox(translate("%0: Setup not open").arg(task.title), task.parent);
}

// Shows `message` unchanged after the task's title, so it must already be in the user's language.
void DefaultUserTaskDelegate::reportTaskError(const UserTask& task, const String& message) {
    showErrorMessageBox(translate("%0: %1").arg(task.title).arg(message), task.parent);
}
