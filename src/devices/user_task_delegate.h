#pragma once

#include <cstdint>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "setup/panels/user_task.h"

namespace Display {
struct DeviceInfo;
struct FirmwareFileInfo;
} // namespace Display

/// What the tasks of displays ask the user, on the UI thread. `Cancel` ends the task.
class UserTaskDelegate : public quor::GuardedObject {
  public:
    /// `Skip` when a modified setup goes on unsaved.
    virtual UserTaskResult promptSaveSetup(const UserTask& task) = 0;
    /// Returns with the signal at the latest.
    virtual UserTaskResult waitForDisplayConnection(const UserTask& task,
                                                    const quor::Signal<>& connected) = 0;
    virtual UserTaskResult confirmEraseLog(const UserTask& task) = 0;
    virtual UserTaskResult confirmDisplayTypeMismatch(const UserTask& task,
                                                      const Display::DeviceInfo& display,
                                                      uint16_t setupType) = 0;
    /// `Skip` goes on with the old firmware. The file has a version, here and below.
    virtual UserTaskResult offerFirmwareUpdate(const UserTask& task, const Display::DeviceInfo& display,
                                               const Display::FirmwareFileInfo& available) = 0;
    virtual UserTaskResult confirmRequiredFirmwareUpdate(const UserTask& task,
                                                         const Display::DeviceInfo& display,
                                                         const Display::FirmwareFileInfo& available) = 0;
    /// In bytes.
    virtual UserTaskResult confirmSetupMemory(const UserTask& task, uint64_t needed, uint64_t available) = 0;
    virtual void reportSetupNotOpen(const UserTask& task) = 0;
    virtual void reportTaskError(const UserTask& task, const quor::String& message) = 0;

    UserTaskResult requireOpenSetup(const UserTask& task) {
        if (task.setup) return UserTaskResult::Proceed;
        reportSetupNotOpen(task);
        return UserTaskResult::Cancel;
    }
};
