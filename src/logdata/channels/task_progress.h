#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <mutex>
#include <vector>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

namespace qtr {

/// A task that takes long.
class TaskProgressInfo : public quor::RCObject {
  public:
    TaskProgressInfo(quor::String title, int32_t id) : title(std::move(title)), id(id) {}

    const quor::String title;
    const int32_t id;
    /// The progress in thousandths; -1 while it is unknown.
    int32_t progress() const { return thousandths; }

  private:
    friend class TaskProgressHandler;
    std::atomic<int32_t> thousandths = -1;
    int32_t useCount = 0;
};

/// The list of tasks that are running and take long. Thread-safe.
class TaskProgressHandler {
  public:
    using Task = quor::RCPtr<TaskProgressInfo>;

    static TaskProgressHandler& instance();

    Task add(const quor::String& title);
    void remove(const Task& task);
    /// Sets a task's progress, from 0 to 1. A negative number stands for an unknown progress.
    void setProgress(TaskProgressInfo& task, double fraction);
    /// These count the users of a task. Without users, the task is removed from the list.
    void addTaskUse(const Task& task);
    void releaseTaskUse(const Task& task);

    /// Returns the tasks, the oldest first.
    std::vector<Task> tasks() const;
    /// These numbers change with the list, and with the progress of any task. They are never 0.
    uint32_t listVersion() const { return listChanges; }
    uint32_t progressVersion() const { return progressChanges; }

  private:
    mutable std::recursive_mutex mutex;
    std::map<int32_t, Task> running; ///< by id; the oldest task has the lowest
    std::atomic<uint32_t> listChanges = 1, progressChanges = 1;
    int32_t nextId = 0;
};

/// Adds a new task to the list. The destructor removes it.
class TaskProgressUse {
  public:
    explicit TaskProgressUse(const quor::String& title);
    TaskProgressUse(const TaskProgressUse&) = delete;
    TaskProgressUse& operator=(const TaskProgressUse&) = delete;
    ~TaskProgressUse() { TaskProgressHandler::instance().releaseTaskUse(task); }

    void setProgress(double fraction) const { TaskProgressHandler::instance().setProgress(*task, fraction); }

    const TaskProgressHandler::Task task;
};

} // namespace qtr
