/*
 * Fetches the setup stored in a display and writes it to a file that the user picks. The base
 * class drives the dialog: it asks `accepts` whether a display suits, takes the task from
 * `createTask`, and calls `taskSucceeded` once the download is complete. That last step repeats
 * the file dialog until the setup is written or the user gives up.
 */
#include "devices/dialogs/download_setup_dialog.h"

#include "devices/driver_info.h"
#include "devices/tasks/download_setup_task.h"
#include "devices/tasks/driver_controller.h"
#include "exchange/setup_file_wildcard.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/task_progress_page.h"
#include "widgets/dialogs/write_file_with_progress.h"

using quor::String;
using quor::translate;

DownloadSetupDialog::DownloadSetupDialog(wxWindow* parent, Display::DriverController& controller)
    : DeviceTaskDialog(parent, controller,
                       {.title = "Download Setup",
                        .name = "DownloadSetupDialog",
                        .geometryKey = "DownloadSetupDialog/geometry",
                        .actionIcon = "download",
                        .headingKey = "DownloadSetupOptions/displayBox",
                        .actionKey = "DownloadSetup/downloadButton",
                        .cancelKey = "DownloadSetup/cancel",
                        .closeOkKey = "DownloadSetup/closeOk",
                        .closeErrorKey = "DownloadSetup/closeError",
                        .abortQuestion = {"Abort?", "Download is currently in progress.\r\n",
                                          "Abort download", "The download will be terminated."}}) {
    layOut();
}

// Only a clear `No` is refused, so a display whose support is stated in another way can still be
// tried.
bool DownloadSetupDialog::accepts(const Display::DriverFactory& device) const {
    return device.driverInfo().keepsSourceSetup != Display::Support::No;
}

std::shared_ptr<Display::Task> DownloadSetupDialog::createTask(Display::DriverController& controller) {
    // Kept from the start of the task, as `taskSucceeded` needs its serial number and the
    // selection may have changed by then.
    device = controller.selectedDriver();
    return controller.downloadSetup();
}

void DownloadSetupDialog::taskSucceeded(Display::Task& task) {
    // The cast is unchecked and relies on `createTask` returning a `DownloadSetupTask`; `finish`
    // holds the task for the whole call, so a reference to the result is enough.
    const auto& setup = static_cast<Display::DownloadSetupTask&>(task).result();
    const String folder = quor::getLastFolder("last_setup", "Setups");
    // The serial number distinguishes the setups of several cars.
    const String name = translate("Downloaded %0").arg(quor::fileName(device->serialNumber())).text().Trim();
    qwx::FileDialogOptions target{
        .path = quor::appendPath(folder, name + setup.ending),
        .message = translate("Save Downloaded Setup"),
        .directory = folder,
        .wildcard =
            setupFileWildcard(setup.isLocked ? BrowseSetupMode::SaveLockedSetup : BrowseSetupMode::SaveSetup,
                              setup.displayType),
        .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT};
    const quor::Guard self(this);
    // After a failure the user chooses another place, rather than downloading again.
    while (self.isAlive() && target.show(this) && self.isAlive()) {
        // The open file can't be replaced, as the window would still show the old setup under this name.
        const std::shared_ptr<Setup> open = CurrentSetup::instance().get();
        const String openPath = open ? open->getFilePath() : String();
        // Equal text settles the plain case, and `isSameFile` finds the same file under another
        // spelling of its path. An open setup without a path can't clash.
        if (!openPath.empty() && (target.path == openPath || quor::isSameFile(target.path, openPath))) {
            showErrorMessageBox(translate("'%0' is open. Choose another name for the downloaded setup.")
                                    .arg(open->getFileName()),
                                this);
            continue;
        }
        try {
            // `continue` leads back to the loop's condition, which tests `self` before it touches
            // the dialog: a write that returned false shows the file dialog again, while a
            // destroyed dialog ends the loop.
            if (!writeFileWithProgress(this, target.path, setup.file) || !self.isAlive()) continue;
            // Only a successful save changes the remembered folder.
            quor::setLastFolder("last_setup", quor::parentPath(target.path));
            return progressPage->appendSuccess(translate("Saved as %0").arg(target.path));
        } catch (const quor::Exception& error) {
            showErrorMessageBox(translate("Failed to save downloaded file - is the target file read-only?") +
                                    "\n\n" + error.message(),
                                this);
        }
    }
    // Reached when the user cancels the file dialog. As this is a message and not an exception,
    // `finish` still treats the task as done, and reads the page's summary icon afterwards.
    if (self.isAlive())
        progressPage->addMessage(quor::logging::Level::Warning,
                                 translate("The downloaded setup has not been saved."));
}
