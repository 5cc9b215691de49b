#pragma once

#include <memory>
#include <vector>

#include "framework/services/async_service.h"

namespace quor {
class BackgroundTask;
}

namespace Display {

/// Runs all scans and tasks on a single thread, as a display can only answer one at a time. Only the UI
/// thread may use the service itself.
class DeviceService final : public quor::GuardedObject {
  public:
    /// Cancels all tasks, and waits for the running one.
    ~DeviceService() override;

    /// Runs a task after all earlier ones.
    void run(quor::BackgroundTask& task);
    /// True if a task is running or waiting.
    bool hasRunningTasks() const;
    void cancelTasks();
    const quor::Signal<> allTasksEnded;

    quor::AsyncService& worker() { return thread; }

  private:
    std::vector<std::weak_ptr<quor::BackgroundTask>> tasks;
    quor::AsyncService thread{nullptr, 1};
};

} // namespace Display
