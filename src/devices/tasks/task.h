#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "devices/display_commands.h"
#include "devices/display_error.h"
#include "devices/driver_factory.h"
#include "framework/services/background_task.h"
#include "setup/panels/user_task.h"

class UserTaskDelegate;

namespace Display {

class DeviceService;
struct FirmwareFileInfo;

/// The parameters of a task. The service and the delegate may be destroyed before the task.
struct TaskParams {
    UserTask userTask;
    DriverFactoryPtr device;
    DeviceService& service;
    UserTaskDelegate& delegate;
    bool isOfScript = false; ///< started by a script, which can't answer questions
};

/// A task with one display, which runs on the device thread. It opens the display's driver, runs its steps,
/// and closes the driver in any case.
class Task : public quor::BackgroundTask {
  public:
    ~Task() override;

    // For the UI thread

    void start() override;
    /// Grows from 0.1 to 1. Negative while the task waits for the display.
    double progress() const override;
    bool hasEnded() const { return state() > State::Running; }
    /// Both functions tell why the task has failed or was aborted.
    Error::Code errorCode() const;
    quor::String errorText() const;
    /// Handles events until the task has ended and emitted all its messages. Returns true if it has
    /// succeeded.
    bool waitForCompletion();

    const UserTask& userTask() const { return params; }

  protected:
    /// `stepCount` includes the steps that may be left out.
    Task(const TaskParams& params, int stepCount);

    // For the device thread. An exception ends the task.

    /// Runs the steps of the derived class. The driver is open.
    virtual void runOperation() = 0;
    /// Tells the user in which state the display is. Called on the UI thread if the task hasn't succeeded.
    virtual void tellWhatIsLeft() {}
    /// Emits a message at once, unlike `postMessage`.
    void tell(quor::logging::Level level, const quor::String& text);

    Driver& driver() const { return *openDriver; }
    const DriverInfo& model() const { return device->driverInfo(); }
    void inform(const quor::String& text) { postMessage(quor::logging::Level::Info, text); }
    /// Call this when a step is done or left out.
    void stepDone();

    using Question = std::function<UserTaskResult(UserTaskDelegate&, const UserTask&)>;
    /// Asks the user on the UI thread, and waits for the answer. `Cancel` aborts the task. The question has
    /// to hold copies of its data, as it may stay open after the task has ended.
    UserTaskResult ask(Question question);

    /// Reads what the display reports, and tells the user which display it is.
    DeviceInfo getDeviceInfo();
    /// True if the display holds logged data. False if it has no logger, or can't be asked.
    bool hasLogData();
    void eraseLogger();
    void uploadFirmware(const FirmwareFileInfo& file, const std::string& firmware);
    /// Opens the driver again after the display has restarted. While the display isn't found, the user is
    /// asked to connect it.
    void reopenDriver();

  private:
    void run() final;
    void tellOutcome();
    UserTaskResult answerOf(const Question& question);
    bool tryToReopen();

    const UserTask params;
    const DriverFactoryPtr device;
    const quor::GuardedPtr<DeviceService> service;
    const quor::GuardedPtr<UserTaskDelegate> delegate;
    const quor::Signal<> waitIsOver;
    const bool isOfScript;
    const int stepCount;
    std::atomic<int> stepsDone = 0;
    std::unique_ptr<Driver> openDriver;
    Error::Code failureCode = Error::Code::Failed;
    bool hasToldAll = false;
};

} // namespace Display
