#pragma once

#include "devices/tasks/task.h"

namespace Display {

/// Sets a display's clock to the local time.
class ProgramClockTask final : public Task {
  public:
    explicit ProgramClockTask(const TaskParams& params) : Task(params, 1) {}

  private:
    void runOperation() override;
};

} // namespace Display
