#pragma once

#include "devices/tasks/task.h"

namespace Display {

/// Erases the logged data of a display, without asking the user.
class EraseLogTask final : public Task {
  public:
    explicit EraseLogTask(const TaskParams& params) : Task(params, 2) {}

  private:
    void runOperation() override;
};

} // namespace Display
