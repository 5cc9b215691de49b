#pragma once

#include "app/automation/automation_interfaces.h"
#include "devices/tasks/task.h"
#include "framework/base/string_list.h"

/// A task that a client has started on a display. The task runs to its end even if its client leaves.
class AutomationJob final : public AutomationObject, public quor::GuardedObject {
  public:
    /// Collects the task's messages from now on.
    explicit AutomationJob(std::shared_ptr<Display::Task> task);

    static const AutomationInterface& description();
    const AutomationInterface& interface() const override { return description(); }

  private:
    void cancel() { task->cancel(); }
    double progress() const { return task->progress(); }
    int32_t isCompleted() const { return task->hasEnded(); }
    int32_t hasFailed() const {
        return task->hasEnded() && task->state() != quor::BackgroundTask::State::Completed;
    }
    quor::String error() const { return task->errorText(); }
    quor::String allMessages() const;
    void wait(const AutomationAnswer& answer);
    void answer(const AutomationAnswer& waiting) const;

    const std::shared_ptr<Display::Task> task;
    quor::StringList messages;
    std::vector<AutomationAnswer> waiting;
};
