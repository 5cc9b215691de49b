/*
 * Keeps a process-wide list of running tasks under one mutex. A TaskProgressUse adds a task and
 * counts as its user; when the last user lets go, the task leaves the list. Version counters tell
 * readers that something changed.
 */
#include "logdata/channels/task_progress.h"

#include <algorithm>
#include <ranges>

namespace qtr {

namespace {

// Call it with the mutex held, since reading and storing are two steps. After the highest number
// the sum wraps to 0 and is raised to 1.
void countChange(std::atomic<uint32_t>& version) {
    version = std::max(version + 1, 1u);
}

} // namespace

TaskProgressHandler& TaskProgressHandler::instance() {
    static TaskProgressHandler handler;
    return handler;
}

TaskProgressHandler::Task TaskProgressHandler::add(const quor::String& title) {
    const std::lock_guard lock(mutex);
    const Task task = new TaskProgressInfo(title, nextId++);
    running.emplace(task->id, task);
    countChange(listChanges);
    return task;
}

void TaskProgressHandler::remove(const Task& task) {
    const std::lock_guard lock(mutex);
    running.erase(task->id);
    countChange(listChanges);
}

// NaN fails the comparison and gives -1, like a negative number; 1.5 counts as 1000.
void TaskProgressHandler::setProgress(TaskProgressInfo& task, double fraction) {
    const std::lock_guard lock(mutex);
    // Adds a little, so that a rounding error doesn't cost a whole thousandth.
    task.thousandths = fraction >= 0 ? int32_t(std::min(fraction, 1.0) * 1000 + 1e-9) : -1;
    countChange(progressChanges);
}

void TaskProgressHandler::addTaskUse(const Task& task) {
    const std::lock_guard lock(mutex);
    ++task->useCount;
}

void TaskProgressHandler::releaseTaskUse(const Task& task) {
    const std::lock_guard lock(mutex);
    // remove locks the mutex again, so the mutex has to be recursive.
    if (--task->useCount == 0) remove(task);
}

std::vector<TaskProgressHandler::Task> TaskProgressHandler::tasks() const {
    const std::lock_guard lock(mutex);
    const auto all = std::views::values(running);
    return {all.begin(), all.end()};
}

TaskProgressUse::TaskProgressUse(const quor::String& title)
    : task(TaskProgressHandler::instance().add(title)) {
    // add leaves the count at 0, so without this the destructor's release would reach -1 and not
    // remove the task.
    TaskProgressHandler::instance().addTaskUse(task);
}

} // namespace qtr
