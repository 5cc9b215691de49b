#pragma once

#include <memory>

#include "devices/device_model.h"
#include "devices/device_service.h"
#include "devices/tasks/task.h"
#include "devices/upload_setup_options.h"

namespace Display {

class DownloadSetupTask;

/// Keeps the list of displays, and makes tasks for the selected one. The caller has to start them. Only the
/// UI thread may use the controller. Destroying it cancels all tasks.
class DriverController final : public quor::GuardedObject {
  public:
    /// Begins to look for displays. Questions are shown over `window`. The window and the delegate must
    /// outlive the controller. Without an enumerator, all links of this computer are searched.
    DriverController(wxWindow* window, UserTaskDelegate& delegate,
                     std::unique_ptr<DriverEnumerator> enumerator = {});

    DeviceModel& deviceModel() { return devices; }
    DriverEnumerator& enumerator() { return *finder; }
    /// Searches for displays at once, even while tasks run. The receiver may be destroyed meanwhile.
    void findDisplays(const quor::GuardedObject* receiver,
                      std::function<void(const std::vector<DriverFactoryPtr>&)> found);

    /// While an asker exists, new tasks are for its display, and their questions are shown over its window.
    class Asker {
      public:
        /// The window has to cancel its tasks before it is destroyed. Without a window, the tasks belong to a
        /// script, which can't answer questions.
        Asker(DriverController& controller, wxWindow* window, DriverFactoryPtr device);
        Asker(const Asker&) = delete;
        Asker& operator=(const Asker&) = delete;
        ~Asker();

      private:
        friend class DriverController;
        const quor::GuardedPtr<DriverController> controller;
        const Asker* const outer; // the asker that is active again when this one ends; may be null
        wxWindow* const window;
        const DriverFactoryPtr device;
    };
    /// Returns the display for which tasks are made: the asker's, or else the open setup's. Null if there is
    /// none.
    const DriverFactoryPtr& selectedDriver() const;
    bool hasDriver() const { return selectedDriver() != nullptr; }

    // These functions return null if there is no display.

    /// Makes an upload. If `options` has no file name, the open setup is uploaded, and the user is first
    /// asked to save it. Also returns null if no setup is open, or if the user cancels.
    std::shared_ptr<Task> uploadSetup(const UploadSetupOptions& options);
    std::shared_ptr<DownloadSetupTask> downloadSetup();
    /// Throws std::runtime_error for a type that can't be programmed.
    std::shared_ptr<Task> uploadFirmware(const quor::String& path, FirmwareType type);
    std::shared_ptr<Task> eraseModelFirmware();
    std::shared_ptr<Task> eraseLog();
    std::shared_ptr<Task> programClock();
    /// Makes any other task. `arguments` follow the TaskParams in its constructor.
    template <class Kind, class... Arguments>
    std::shared_ptr<Kind> makeTask(const quor::String& title, Arguments&&... arguments) {
        if (!hasDriver()) return nullptr;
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
    /// Updates the list of displays after the task, as a busy display may not have answered a search.
    void follow(Task& task);

    wxWindow* const window;
    const Asker* asker = nullptr;
    UserTaskDelegate& delegate;
    const std::unique_ptr<DriverEnumerator> finder;
    DeviceService service;
    DeviceModel devices;
    quor::AsyncService search{nullptr, 1}; // has to end before the enumerator
};

} // namespace Display
