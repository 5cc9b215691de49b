/*
 * Runs one display operation on the device thread, while questions and final messages go through
 * the UI thread. `start` hands the task to the service; `run` then opens the driver, calls
 * `runOperation` and closes the driver however that ends. `ask` posts a question to the UI thread
 * and polls for the answer, so that cancelling also ends the wait. At the end `tellOutcome` emits
 * the last messages and sets `hasToldAll`, for which `waitForCompletion` waits. The step count is
 * atomic, as `progress` may read it while the device thread raises it.
 */
#include "devices/tasks/task.h"

#include <algorithm>
#include <future>
#include <thread>

#include <wx/app.h>

#include "devices/device_service.h"
#include "devices/driver_v1.h"
#include "devices/firmware_file.h"
#include "devices/user_task_delegate.h"
#include "framework/base/byte_size.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/message_suppression.h"

namespace Display {

using quor::String;
using quor::translate;
using namespace std::chrono_literals;

namespace {

/// Runs work on the UI thread if the task still exists.
template <class Work>
void postToTask(Task& task, Work work) {
    quor::MessageDelegateServer::instance().post(
        [weak = task.weak_from_this(), work = std::move(work)]() mutable {
            // The lock also keeps the task alive while the work runs, so the work may hold a plain
            // pointer to it.
            if (const auto alive = weak.lock()) work();
        });
}

} // namespace

Task::Task(const TaskParams& params, int stepCount)
    : BackgroundTask(params.userTask.title),
      params(params.userTask),
      device(params.device),
      service(&params.service),
      delegate(&params.delegate),
      isOfScript(params.isOfScript),
      stepCount(stepCount) {
    // Connected first, so that the last messages are emitted before other slots run.
    finished.connect(this, &Task::tellOutcome);
}

Task::~Task() = default;

void Task::tell(quor::logging::Level level, const String& text) {
    quor::logging::Log::write(level, text);
    message.emit(level, text);
}

void Task::tellOutcome() {
    // An abort isn't shown as an error, as the user wanted it.
    if (state() == State::Aborted) tell(quor::logging::Level::Info, errorText());
    if (state() != State::Completed) tellWhatIsLeft();
    hasToldAll = true;
}

void Task::start() {
    if (service) {
        if (service->hasRunningTasks())
            tell(quor::logging::Level::Info, translate("Waiting until another task has ended"));
        return service->run(*this);
    }
    // The service has been destroyed, so the task is cancelled before it starts and doesn't wait
    // in any queue.
    cancel();
    BackgroundTask::start();
}

double Task::progress() const {
    if (hasEnded()) return 1;
    const int done = stepsDone;
    const double ofStep = BackgroundTask::progress();
    // The first tenth is reached at once. With 1 of 2 steps done and the next one half finished,
    // this gives 0.1 + 0.9 * 0.75 = 0.775. The limit of 1 holds even if a step is counted too
    // often.
    return ofStep < 0 ? -1 : 0.1 + 0.9 * std::min(1.0, (done + ofStep) / stepCount);
}

Error::Code Task::errorCode() const {
    if (state() == State::Failed) return failureCode;
    return state() == State::Aborted ? Error::Code::Aborted : Error::Code::Succeeded;
}

String Task::errorText() const {
    return state() == State::Aborted ? Error::standardText(Error::Code::Aborted) : error();
}

bool Task::waitForCompletion() {
    // The events handled below may release the last other reference to the task.
    const auto self = shared_from_this();
    // The state alone isn't enough, as the task can have ended before `tellOutcome` has run. A
    // task that was never started returns false at once.
    while (state() != State::Idle && !hasToldAll) {
        wxAppConsole::GetInstance()->ProcessPendingEvents();
        // Posted work may be waiting for the program to be idle.
        wxAppConsole::GetInstance()->ProcessIdle();
        if (!hasToldAll) std::this_thread::sleep_for(10ms);
    }
    return state() == State::Completed;
}

void Task::run() {
    // Closes the driver on this thread on every way out, also when `runOperation` throws.
    const std::unique_ptr<Task, void (*)(Task*)> closer(this, [](Task* task) { task->openDriver.reset(); });
    try {
        workProgress().setFraction(0);
        inform(translate("Starting task: %0").arg(title()));
        inform(translate("Opening display driver"));
        if (!device) throw Error(Error::Code::NotOpen);
        openDriver = device->openDriver(workProgress());
        runOperation();
    } catch (const Error& error) {
        // Turns an abort reported by the driver into the exception that `ask` also throws, so that
        // both end the task in the same way. Other exceptions than `Error` leave `failureCode` at
        // `Failed`.
        if (error.code() == Error::Code::Aborted) throw quor::OperationAbortedException();
        failureCode = error.code();
        throw;
    } catch (const std::exception&) {
        throw;
    } catch (...) {
        throw Error(Error::Code::Failed);
    }
}

void Task::stepDone() {
    // The fraction is reset before the step is counted. At the end of step 1 of 2, a reader may
    // thus briefly see 0.1 instead of 0.55; in the other order it could see 1, as if the task were
    // done.
    workProgress().setFraction(0);
    ++stepsDone;
}

UserTaskResult Task::answerOf(const Question& question) {
    if (!delegate || workProgress().isCancelled()) return UserTaskResult::Cancel;
    if (!isOfScript) return question(*delegate, params);
    const quor::MessageSuppression nobodyAnswers;
    const UserTaskResult result = question(*delegate, params);
    // For a script, a cancelled question is a failure rather than an abort, and the suppressed
    // message tells the reason. `ask` carries this exception to the device thread.
    if (result == UserTaskResult::Cancel)
        throw Error(Error::Code::Failed, quor::MessageSuppression::lastMessage());
    return result;
}

UserTaskResult Task::ask(Question question) {
    // Shared with the posted work, which may still set its answer after a cancelled task has left
    // this function. It must not be called on the UI thread, which would then wait for itself.
    auto promise = std::make_shared<std::promise<UserTaskResult>>();
    std::future<UserTaskResult> answer = promise->get_future();
    postToTask(*this, [this, promise, question = std::move(question)] {
        try {
            promise->set_value(answerOf(question));
        } catch (...) {
            promise->set_exception(std::current_exception());
        }
    });
    // The end of the program cancels all tasks, and so ends this wait.
    while (answer.wait_for(20ms) != std::future_status::ready) workProgress().throwIfCancelled();
    const UserTaskResult result = answer.get();
    if (result == UserTaskResult::Cancel) throw quor::OperationAbortedException();
    return result;
}

DeviceInfo Task::getDeviceInfo() {
    const auto decoded = [](const std::string& text) { return String(quor::fromAnsi(text)); };
    if (driver().canAnswer())
        inform(translate("Boot code version: %0").arg(decoded(driver().getBootCodeVersion())));
    DeviceInfo info = driver().readDeviceInfo();
    if (model().tellsVersion == Support::No) info.firmware.reset();
    // A type of 0 counts as not reported, so the type of the selected model is used.
    if (info.displayType == 0) info.displayType = model().displayType;
    inform(translate("Display: %0, serial: %1").arg(decoded(info.model)).arg(info.serialNumber));
    if (info.firmware) inform(translate("Firmware version: %0").arg(decoded(info.firmware->text)));
    return info;
}

bool Task::hasLogData() {
    if (model().logger == Support::No || !driver().canAnswer()) return false;
    inform(translate("Checking for log data"));
    return driver().logDataCheck();
}

void Task::eraseLogger() {
    inform(translate("Erasing log data"));
    driver().eraseLogger();
    driver().waitUntilReady();
}

void Task::uploadFirmware(const FirmwareFileInfo& file, const std::string& firmware) {
    inform(translate("Programming firmware (%0)").arg(quor::formatByteSize(firmware.size())));
    quor::ConstMemRefStream stream(firmware.data(), std::ssize(firmware));
    driver().uploadFirmware(file, stream);
    driver().waitUntilReady();
    inform(translate("Successfully programmed firmware."));
}

// Drops the old driver before it opens a new one. After false, `driver()` must not be used, as
// there may be none. An abort reported as an `Error` also returns false, so the caller has to
// check for cancellation.
bool Task::tryToReopen() {
    try {
        openDriver.reset();
        openDriver = device->openDriver(workProgress());
        driver().waitUntilReady();
        return true;
    } catch (const Error&) {
        return false;
    }
}

void Task::reopenDriver() {
    inform(translate("Opening display driver"));
    if (tryToReopen()) return;
    // Makes `progress` negative until a fraction is set again.
    workProgress().setFraction(-1);
    postToTask(*this, [this] {
        const bool isWanted = delegate && !workProgress().isCancelled() && !isOfScript;
        if (isWanted && delegate->waitForDisplayConnection(params, waitIsOver) == UserTaskResult::Cancel)
            cancel();
    });
    // Tells the open question that the wait is over, whether the display came back, the time ran
    // out or the task was cancelled. Posted after the question, so that the signal can't come
    // before it.
    const std::unique_ptr<Task, void (*)(Task*)> endOfWait(
        this, [](Task* task) { postToTask(*task, [task] { task->waitIsOver.emit(); }); });
    const auto deadline = std::chrono::steady_clock::now() + Patience().work;
    while (!tryToReopen()) {
        workProgress().throwIfCancelled();
        if (std::chrono::steady_clock::now() > deadline)
            throw Error(Error::Code::NotOpen, translate("The display hasn't come back after its restart."));
        std::this_thread::sleep_for(200ms);
    }
}

} // namespace Display
