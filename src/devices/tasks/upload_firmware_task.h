#pragma once

#include "devices/tasks/task.h"

namespace Display {

/// Programs a file as the firmware of a display, or of its model processor.
class UploadFirmwareTask final : public Task {
  public:
    UploadFirmwareTask(const TaskParams& params, quor::String path, FirmwareType type)
        : Task(params, 1), path(std::move(path)), type(type) {}

  private:
    void runOperation() override;
    void tellWhatIsLeft() override;

    const quor::String path;
    const FirmwareType type;
    bool isSending = false; // belongs to the device thread until the task has ended
};

/// Erases the separate model firmware of a display.
class EraseModelFirmwareTask final : public Task {
  public:
    explicit EraseModelFirmwareTask(const TaskParams& params) : Task(params, 1) {}

  private:
    void runOperation() override;
};

} // namespace Display
