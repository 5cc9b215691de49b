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

/// What a task works with. The service and the delegate may end before it.
struct TaskParams {
    UserTask userTask;
    DriverFactoryPtr device;
    DeviceService& service;
    UserTaskDelegate& delegate;
    bool isOfScript = false; ///< fails where a user would be asked
};

/// Work with one display, on the device thread. It opens the display's driver, takes its steps one after the
/// other, and closes the driver, whatever the outcome.
class Task : public quor::BackgroundTask {
  public:
    ~Task() override;

    // For the UI thread

    /// Without its service it ends as aborted.
    void start() override;
    /// From 0.1 to 1 as its steps are done, negative while the display is waited for, and 1 after any end.
    double progress() const override;
    bool hasEnded() const { return state() > State::Running; }
    /// `Succeeded`, and an empty text, unless it has failed or was aborted.
    Error::Code errorCode() const;
    quor::String errorText() const;
    /// Handles events until it has ended and told all its messages. Answers whether it has succeeded.
    bool waitForCompletion();

    const UserTask& userTask() const { return params; }

  protected:
    /// The count is that of the heir's steps, those that it may leave out included.
    Task(const TaskParams& params, int stepCount);

    // For the device thread. What they throw ends the task.

    /// The heir's steps. The driver is open.
    virtual void runOperation() = 0;
    /// On the UI thread, when the steps haven't come to their end: tells what the display is like now.
    virtual void tellWhatIsLeft() {}
    /// At once, unlike `postMessage`.
    void tell(quor::logging::Level level, const quor::String& text);

    Driver& driver() const { return *openDriver; }
    const DriverInfo& model() const { return device->driverInfo(); }
    void inform(const quor::String& text) { postMessage(quor::logging::Level::Info, text); }
    /// One of the steps is done, or left out.
    void stepDone();

    using Question = std::function<UserTaskResult(UserTaskDelegate&, const UserTask&)>;
    /// Waits for the answer from the UI thread, and aborts on `Cancel`. The question holds all by value: it
    /// stays open when the task is cancelled meanwhile.
    UserTaskResult ask(Question question);

    /// Tells the user what display it is.
    DeviceInfo getDeviceInfo();
    /// False for a display without a logger, and for one that can't be asked.
    bool hasLogData();
    void eraseLogger();
    void uploadFirmware(const FirmwareFileInfo& file, const std::string& firmware);
    /// After a display has restarted. The user is told while it stays away.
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
