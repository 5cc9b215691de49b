/*
 * Erases the log only if the display reports data; one that can't be asked fails, instead of
 * seeming empty.
 */
#include "devices/tasks/erase_log_task.h"

#include "devices/driver.h"
#include "framework/base/translate.h"

namespace Display {

void EraseLogTask::runOperation() {
    if (model().logger == Support::No || !driver().canAnswer()) throw Error(Error::Code::NotSupported);
    if (!hasLogData()) return inform(quor::translate("The log is empty"));
    stepDone();
    eraseLogger();
}

} // namespace Display
