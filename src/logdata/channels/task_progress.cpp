#include "logdata/channels/task_progress.h"

#include <algorithm>

namespace qtr {

namespace {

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
    running.push_back(new TaskProgressInfo(title, nextId++));
    countChange(listChanges);
    return running.back();
}

void TaskProgressHandler::remove(const Task& task) {
    const std::lock_guard lock(mutex);
    std::erase(running, Task(task));
    countChange(listChanges);
}

void TaskProgressHandler::setProgress(TaskProgressInfo& task, double fraction) {
    const std::lock_guard lock(mutex);
    // Thousandths that came here as a fraction stay the same.
    task.thousandths = fraction >= 0 ? int32_t(std::min(fraction, 1.0) * 1000 + 1e-9) : -1;
    countChange(progressChanges);
}

void TaskProgressHandler::addTaskUse(const Task& task) {
    const std::lock_guard lock(mutex);
    ++task->useCount;
}

void TaskProgressHandler::releaseTaskUse(const Task& task) {
    const std::lock_guard lock(mutex);
    if (--task->useCount == 0) remove(task);
}

std::vector<TaskProgressHandler::Task> TaskProgressHandler::tasks() const {
    const std::lock_guard lock(mutex);
    return running;
}

TaskProgressUse::TaskProgressUse(const quor::String& title)
    : task(TaskProgressHandler::instance().add(title)) {
    TaskProgressHandler::instance().addTaskUse(task);
}

void TaskProgressStep::propagate(uint32_t unitsDone, uint32_t units, uint64_t child, uint64_t scale) {
    const uint64_t parts = scale * units;
    const auto value = parts == 0 ? 0 : uint32_t(uint64_t(unitsDone) * 1000 / units + child * 1000 / parts);
    const bool hasChanged = std::exchange(lastValue, value) != value;
    if (parent)
        parent->propagate(done, total, value, parts);
    else if (hasChanged && entry)
        TaskProgressHandler::instance().setProgress(*entry, value / 1000.0);
}

} // namespace qtr
