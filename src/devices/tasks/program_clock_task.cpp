/*
 * Sends the time as a single step and ends when the display is ready again; without a clock,
 * nothing is sent.
 */
#include "devices/tasks/program_clock_task.h"

#include "devices/driver.h"
#include "framework/base/translate.h"

namespace Display {

void ProgramClockTask::runOperation() {
    if (model().clock == Support::No)
        throw Error(Error::Code::NotSupported, quor::translate("The display has no clock."));
    inform(quor::translate("Programming local time"));
    driver().programLocalTime();
    driver().waitUntilReady();
}

} // namespace Display
