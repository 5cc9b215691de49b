#pragma once

#include <cstdint>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "setup/panels/user_task.h"

namespace Display {
struct DeviceInfo;
struct FirmwareFileInfo;
} // namespace Display

/// Asks the user the questions of tasks with displays, on the UI thread. The answer `Cancel` ends the task.
class UserTaskDelegate : public quor::GuardedObject {
  public:
    /// Returns `Skip` if the task continues without saving a modified setup.
    virtual UserTaskResult promptSaveSetup(const UserTask& task) = 0;
    /// Asks the user to connect a display. Returns when the signal is emitted, at the latest.
    virtual UserTaskResult waitForDisplayConnection(const UserTask& task,
                                                    const quor::Signal<>& connected) = 0;
    virtual UserTaskResult confirmEraseLog(const UserTask& task) = 0;
    virtual UserTaskResult confirmDisplayTypeMismatch(const UserTask& task,
                                                      const Display::DeviceInfo& display,
                                                      uint16_t setupType) = 0;
    /// `Skip` continues with the old firmware. `available` always has a version.
    virtual UserTaskResult offerFirmwareUpdate(const UserTask& task, const Display::DeviceInfo& display,
                                               const Display::FirmwareFileInfo& available) = 0;
    virtual UserTaskResult confirmRequiredFirmwareUpdate(const UserTask& task,
                                                         const Display::DeviceInfo& display,
                                                         const Display::FirmwareFileInfo& available) = 0;
    /// The sizes are in bytes.
    virtual UserTaskResult confirmSetupMemory(const UserTask& task, uint64_t needed, uint64_t available) = 0;
    virtual void reportSetupNotOpen(const UserTask& task) = 0;
    virtual void reportTaskError(const UserTask& task, const quor::String& message) = 0;

    UserTaskResult requireOpenSetup(const UserTask& task) {
        if (task.setup) return UserTaskResult::Proceed;
        reportSetupNotOpen(task);
        return UserTaskResult::Cancel;
    }
};
