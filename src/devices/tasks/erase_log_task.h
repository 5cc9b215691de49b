#pragma once

#include "devices/tasks/task.h"

namespace Display {

/// Erases what a display has logged. Whoever starts it means that: nobody is asked.
class EraseLogTask final : public Task {
  public:
    explicit EraseLogTask(const TaskParams& params) : Task(params, 2) {}

  private:
    void runOperation() override;
};

} // namespace Display
