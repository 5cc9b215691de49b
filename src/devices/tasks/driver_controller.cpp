/*
 * Connects the user's commands with the displays: it keeps the device list in step with the open
 * setup and creates a task for each command. A task gets its display, window and setup from
 * makeTaskParams(), which prefers the innermost Asker to the selection in the list. The methods
 * return the task to the caller, and null stands for a missing display, a cancelled prompt or a
 * reported error.
 */
#include "devices/tasks/driver_controller.h"

#include <thread>

#include "devices/links/default_driver_enumerator.h"
#include "devices/tasks/download_setup_task.h"
#include "devices/tasks/erase_log_task.h"
#include "devices/tasks/program_clock_task.h"
#include "devices/tasks/upload_firmware_task.h"
#include "devices/tasks/upload_setup_task.h"
#include "devices/user_task_delegate.h"
#include "exchange/export/auto_save_locked_setup.h"
#include "exchange/setup_saver.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"

namespace Display {

using quor::translate;

DriverController::DriverController(wxWindow* window, UserTaskDelegate& delegate,
                                   std::unique_ptr<DriverEnumerator> enumerator)
    : window(window),
      delegate(delegate),
      finder(enumerator ? std::move(enumerator) : std::make_unique<DefaultDriverEnumerator>()),
      devices(service, *finder) {
    // Gives the list the display type of the open setup, or 0 if no setup is open.
    const auto listForOpenSetup = [this] {
        const std::shared_ptr<Setup> setup = CurrentSetup::instance().get();
        devices.setWanted(setup ? setup->getDisplayType().id : 0);
    };
    CurrentSetup::instance().changed.connect(this, listForOpenSetup);
    // A setup that is saved under another name is for another car, which may have another display.
    SetupSaver::instance().savedAs.connect(this, listForOpenSetup);
    // The signals report later changes only, so the setup that is already open is handled here,
    // before the detection starts and the list is first filled.
    listForOpenSetup();
    finder->startDetection();
    devices.requestDeviceListUpdate();
}

// Askers form a chain: each remembers the one before it and takes its place, so that its window
// and device apply while it exists. They must end in the reverse order of their creation, as the
// destructor puts `outer` back.
DriverController::Asker::Asker(DriverController& controller, wxWindow* window, DriverFactoryPtr device)
    : controller(&controller), outer(controller.asker), window(window), device(std::move(device)) {
    controller.asker = this;
}

DriverController::Asker::~Asker() {
    // Does nothing if `controller` is null, as there is then no chain to restore.
    if (controller) controller->asker = outer;
}

// Returns a reference, which for an asker's device is valid only as long as that asker exists.
// Copy the pointer to keep the device longer, as a task must.
const DriverFactoryPtr& DriverController::selectedDriver() const {
    return asker ? asker->device : devices.currentDevice();
}

void DriverController::findDisplays(const quor::GuardedObject* receiver,
                                    std::function<void(const std::vector<DriverFactoryPtr>&)> found) {
    // A display that was switched on or restarted is only found by a search.
    finder->search();
    // The search has to be sent out first, and the posted work then gives the displays time to
    // answer before it reads the list. If that work throws a quor::Exception, `found` gets an
    // empty list, so a failed search looks the same as one without displays.
    search.post(
        receiver,
        [this] {
            std::this_thread::sleep_for(DriverEnumerator::timeToAnswer);
            return finder->enumerate();
        },
        [found](const DriverEnumerator::Result& result) { found(result.devices); },
        [found](const quor::Exception&) { found({}); });
}

TaskParams DriverController::makeTaskParams(const quor::String& title) {
    // An asker without a window falls back to the window of the controller. The last value tells
    // this case apart: it is true only if there is an asker and it has no window.
    return {UserTask(asker && asker->window ? asker->window : window, title, CurrentSetup::instance().get()),
            selectedDriver(), service, delegate, asker && !asker->window};
}

// Has the device list refreshed when the task finishes, as a task may change what a display
// reports.
void DriverController::follow(Task& task) {
    task.finished.connect(&devices, &DeviceModel::refresh);
}

std::shared_ptr<Task> DriverController::uploadSetup(const UploadSetupOptions& options) {
    if (!hasDriver()) return nullptr;
    // Determines the display before the user is asked anything, as the list may change meanwhile.
    const TaskParams params = makeTaskParams(translate("Upload setup"));
    // The prompts and the automatic saving concern the open setup, so they are skipped if a file
    // is named.
    if (options.fileName.empty()) {
        // The controller may be destroyed while a prompt is open. The guard notices this, and the
        // method returns before it touches a member such as `devices` in follow().
        const quor::Guard self(this);
        if (delegate.requireOpenSetup(params.userTask) == UserTaskResult::Cancel) return nullptr;
        // An unattended upload skips the question about saving, but it still needs an open setup.
        if (!options.unattended && delegate.promptSaveSetup(params.userTask) == UserTaskResult::Cancel)
            return nullptr;
        if (!self.isAlive()) return nullptr;
        AutoSaveLockedSetupService::instance().requestAutoSaveWhenProgramming(
            params.userTask.setup->getFilePath());
    }
    try {
        const auto task = std::make_shared<UploadSetupTask>(params, options);
        follow(*task);
        return task;
    } catch (const quor::Exception& error) {
        // The constructor of the task may refuse the options. The user is told here, so a caller
        // that gets null need not report anything.
        delegate.reportTaskError(params.userTask, error.message());
        return nullptr;
    }
}

// Returns the concrete type, unlike the other methods here, so that the caller can read result()
// once the task has succeeded.
std::shared_ptr<DownloadSetupTask> DriverController::downloadSetup() {
    return makeTask<DownloadSetupTask>(translate("Download setup"));
}

std::shared_ptr<Task> DriverController::uploadFirmware(const quor::String& path, FirmwareType type) {
    // Without a display the result is null whatever the type is, so an unsupported type throws
    // only when a display is selected.
    if (!hasDriver()) return nullptr;
    switch (type) {
        case FirmwareType::Display:
            return makeTask<UploadFirmwareTask>(translate("Program firmware"), path, type);
        case FirmwareType::ModelProcessor:
            return makeTask<UploadFirmwareTask>(translate("Program JWX Model processor firmware"), path,
                                                type);
        case FirmwareType::ObdiiApplet:
            throw std::runtime_error("RurUzivArored firmware type is not supported");
    }
    // Reached by a value that has no case above.
    throw std::runtime_error("Unsupported firmware type");
}

std::shared_ptr<Task> DriverController::eraseModelFirmware() {
    return makeTask<EraseModelFirmwareTask>(translate("Erase independent model firmware"));
}

std::shared_ptr<Task> DriverController::eraseLog() {
    return makeTask<EraseLogTask>(translate("Erase log"));
}

std::shared_ptr<Task> DriverController::programClock() {
    return makeTask<ProgramClockTask>(translate("Program clock"));
}

} // namespace Display
