/*
 * Runs device tasks on one worker thread and tracks them through weak references, which don't keep
 * a task alive but let the service cancel what is left and signal when the last one has ended.
 */
#include "devices/device_service.h"

#include <algorithm>
#include <future>

#include "framework/services/background_task.h"

namespace Display {

namespace {

bool isRunningTask(const std::weak_ptr<quor::BackgroundTask>& weak) {
    const auto task = weak.lock();
    return task && task->state() == quor::BackgroundTask::State::Running;
}

} // namespace

DeviceService::~DeviceService() {
    cancelTasks();
    // Lets the cancelled tasks run, as a dropped task would never end.
    std::promise<void> drained;
    const std::future<void> end = drained.get_future();
    // Posted last to the single thread, this runs when the earlier tasks are through; the wait
    // below keeps `drained` alive until then.
    thread.post([&drained] { drained.set_value(); });
    end.wait();
    thread.stopAndJoin();
}

void DeviceService::run(quor::BackgroundTask& task) {
    std::erase_if(tasks, std::not_fn(isRunningTask));
    tasks.push_back(task.weak_from_this());
    task.finished.connect(this, [this] {
        if (!hasRunningTasks()) allTasksEnded.emit();
    });
    task.start(thread);
}

bool DeviceService::hasRunningTasks() const {
    return std::ranges::any_of(tasks, isRunningTask);
}

void DeviceService::cancelTasks() {
    for (const auto& weak : tasks)
        if (const auto task = weak.lock()) task->cancel();
}

} // namespace Display
