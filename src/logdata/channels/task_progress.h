#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <mutex>
#include <vector>

#include "framework/base/rc_object.h"
#include "framework/base/string.h"

namespace qtr {

/// One long piece of work.
class TaskProgressInfo : public quor::RCObject {
  public:
    TaskProgressInfo(quor::String title, int32_t id) : title(std::move(title)), id(id) {}

    const quor::String title;
    const int32_t id;
    /// In thousandths; -1 while nobody knows.
    int32_t progress() const { return thousandths; }

  private:
    friend class TaskProgressHandler;
    std::atomic<int32_t> thousandths = -1;
    int32_t useCount = 0;
};

/// The long pieces of work that are under way. Any thread may call.
class TaskProgressHandler {
  public:
    using Task = quor::RCPtr<TaskProgressInfo>;

    static TaskProgressHandler& instance();

    Task add(const quor::String& title);
    void remove(const Task& task);
    /// From 0 to 1; a negative fraction isn't known.
    void setProgress(TaskProgressInfo& task, double fraction);
    /// A task that is used leaves the list with its last user.
    void addTaskUse(const Task& task);
    void releaseTaskUse(const Task& task);

    /// The oldest first.
    std::vector<Task> tasks() const;
    /// These change with the list, and with any task's progress. Neither is ever 0.
    uint32_t listVersion() const { return listChanges; }
    uint32_t progressVersion() const { return progressChanges; }

  private:
    mutable std::recursive_mutex mutex;
    std::map<int32_t, Task> running; ///< by their ids, of which the oldest is the lowest
    std::atomic<uint32_t> listChanges = 1, progressChanges = 1;
    int32_t nextId = 0;
};

/// Keeps a new task in the list for as long as it lives.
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
