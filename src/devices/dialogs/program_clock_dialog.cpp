/*
 * Fills in the shared task dialog for setting a display's clock: it offers displays whose driver
 * doesn't rule out a clock, and leaves the work to the controller's task, with nothing more to do
 * after success.
 */
#include "devices/dialogs/program_clock_dialog.h"

#include "devices/driver_info.h"
#include "devices/tasks/driver_controller.h"

ProgramClockDialog::ProgramClockDialog(wxWindow* parent, Display::DriverController& controller)
    : DeviceTaskDialog(
          parent, controller,
          {.title = "Program Clock",
           .name = "",
           .geometryKey = "ProgramClockDialog/geometry",
           .actionIcon = "program-clock",
           .headingKey = "ProgramClockOptions/displayBox",
           .actionKey = "ProgramClock/program",
           .cancelKey = "ProgramClock/cancel",
           .closeOkKey = "ProgramClock/closeOk",
           .closeErrorKey = "ProgramClock/closeError",
           .abortQuestion = {
               "Abort Programming?",
               "Programming is currently in progress.\r\nClosing the upload window will abort it.",
               "Abort programming", "The operation will be terminated."}}) {
    layOut();
}

// First called through `layOut` while the constructor still runs, so it may use only what is set
// up before that.
bool ProgramClockDialog::accepts(const Display::DriverFactory& device) const {
    return device.driverInfo().clock != Display::Support::No;
}

std::shared_ptr<Display::Task> ProgramClockDialog::createTask(Display::DriverController& controller) {
    return controller.programClock();
}
