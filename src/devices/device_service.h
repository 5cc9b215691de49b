#pragma once

#include <memory>
#include <vector>

#include "framework/services/async_service.h"

namespace quor {
class BackgroundTask;
}

namespace Display {

/// The one thread on which displays are looked for and spoken to, since a display answers one at a time. The
/// service itself belongs to the UI thread.
class DeviceService final : public quor::GuardedObject {
  public:
    /// Cancels all tasks, and waits for the one at work.
    ~DeviceService() override;

    /// It runs after all that came before.
    void run(quor::BackgroundTask& task);
    /// Whether one works or waits for its turn.
    bool hasRunningTasks() const;
    void cancelTasks();
    const quor::Signal<> allTasksEnded;

    quor::AsyncService& worker() { return thread; }

  private:
    std::vector<std::weak_ptr<quor::BackgroundTask>> tasks;
    quor::AsyncService thread{nullptr, 1};
};

} // namespace Display
