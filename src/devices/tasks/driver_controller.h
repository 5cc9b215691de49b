#pragma once

#include <memory>

#include "devices/device_model.h"
#include "devices/device_service.h"
#include "devices/tasks/task.h"
#include "devices/upload_setup_options.h"

namespace Display {

class DownloadSetupTask;

/// The program's way to its displays: it keeps their list, and makes the tasks for the selected one. Whoever
/// gets a task starts it. It belongs to the UI thread; its end cancels all tasks.
class DriverController final : public quor::GuardedObject {
  public:
    /// Begins to look for displays. Questions stand over the window, unless an `Asker` tells another one; it
    /// and the delegate outlive the controller. Without an enumerator, all of this machine's links are
    /// searched.
    DriverController(wxWindow* window, UserTaskDelegate& delegate,
                     std::unique_ptr<DriverEnumerator> enumerator = {});

    DeviceModel& deviceModel() { return devices; }
    DriverEnumerator& enumerator() { return *finder; }
    /// Looks for displays at once, also while tasks run. The receiver may go meanwhile.
    void findDisplays(const quor::GuardedObject* receiver,
                      std::function<void(const std::vector<DriverFactoryPtr>&)> found);

    /// Who starts the tasks that are made while it stands, and for which display.
    class Asker {
      public:
        /// The user, in a window that cancels its tasks before it goes. Null for a script.
        Asker(DriverController& controller, wxWindow* window, DriverFactoryPtr device);
        Asker(const Asker&) = delete;
        Asker& operator=(const Asker&) = delete;
        ~Asker();

      private:
        friend class DriverController;
        const quor::GuardedPtr<DriverController> controller;
        const Asker* const outer; // which waits for an answer
        wxWindow* const window;
        const DriverFactoryPtr device;
    };
    /// For which tasks are made: the asker's, or else the open setup's. Null when there is none.
    const DriverFactoryPtr& selectedDriver() const;
    bool ensureDriver() const { return selectedDriver() != nullptr; }

    // All answer null without a display.

    /// The user is asked to save the open setup first, and null also tells that they have cancelled, or that
    /// none is open.
    std::shared_ptr<Task> uploadSetup(const UploadSetupOptions& options);
    std::shared_ptr<DownloadSetupTask> downloadSetup();
    /// Throws std::runtime_error for a type that can't be programmed.
    std::shared_ptr<Task> uploadFirmware(const quor::String& path, FirmwareType type);
    std::shared_ptr<Task> eraseModelFirmware();
    std::shared_ptr<Task> eraseLog();
    std::shared_ptr<Task> programClock();
    /// Any other task: the arguments are those of its constructor, behind the parameters.
    template <class Kind, class... Arguments>
    std::shared_ptr<Kind> makeTask(const quor::String& title, Arguments&&... arguments) {
        if (!ensureDriver()) return nullptr;
        const auto task =
            std::make_shared<Kind>(makeTaskParams(title), std::forward<Arguments>(arguments)...);
        follow(*task);
        return task;
    }

    bool hasRunningTasks() const { return service.hasRunningTasks(); }
    void cancelTasks() { service.cancelTasks(); }
    const quor::Signal<>& allTasksEnded() const { return service.allTasksEnded; }

  private:
    TaskParams makeTaskParams(const quor::String& title);
    /// A display may have gone during a task, or may have been too busy to answer a search.
    void follow(Task& task);

    wxWindow* const window;
    const Asker* asker = nullptr;
    UserTaskDelegate& delegate;
    const std::unique_ptr<DriverEnumerator> finder;
    DeviceService service;
    DeviceModel devices;
    quor::AsyncService search{nullptr, 1}; // ends before the enumerator
};

} // namespace Display
