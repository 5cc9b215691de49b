#pragma once

#include "devices/user_task_delegate.h"

/// Asks the user in modal dialogs. While messages are suppressed, questions about displays are cancelled.
class DefaultUserTaskDelegate final : public UserTaskDelegate {
  public:
    UserTaskResult promptSaveSetup(const UserTask& task) override;
    UserTaskResult waitForDisplayConnection(const UserTask& task, const quor::Signal<>& connected) override;
    /// If the user has turned this question off, the answer is `Proceed`.
    UserTaskResult confirmEraseLog(const UserTask& task) override;
    UserTaskResult confirmDisplayTypeMismatch(const UserTask& task, const Display::DeviceInfo& display,
                                              uint16_t setupType) override;
    UserTaskResult offerFirmwareUpdate(const UserTask& task, const Display::DeviceInfo& display,
                                       const Display::FirmwareFileInfo& available) override;
    UserTaskResult confirmRequiredFirmwareUpdate(const UserTask& task, const Display::DeviceInfo& display,
                                                 const Display::FirmwareFileInfo& available) override;
    UserTaskResult confirmSetupMemory(const UserTask& task, uint64_t needed, uint64_t available) override;
    void reportSetupNotOpen(const UserTask& task) override;
    void reportTaskError(const UserTask& task, const quor::String& message) override;
};
