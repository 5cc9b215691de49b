/*
 * Lets device tests attach simulated displays and answer the user's questions without hardware or
 * a person. AttachedDisplay owns a controller that scans a ListedDevices and asks a ScriptedUser.
 * Attaching replaces the list and emits a signal, which makes the device model scan, and events
 * must be handled until that scan has ended.
 */
#pragma once

#include <atomic>
#include <mutex>

#include <wx/app.h>

#include "devices/firmware_file.h"
#include "devices/links/link_factories.h"
#include "devices/links/simulated_display.h"
#include "devices/tasks/driver_controller.h"
#include "devices/user_task_delegate.h"
#include "framework/base/string_list.h"

/// Finds the displays that a test has attached.
class ListedDevices final : public Display::DriverEnumerator {
  public:
    void attach(std::vector<Display::DriverFactoryPtr> devices, quor::StringList messages = {}) {
        {
            // The lock is released before the signal is emitted below. A slot that called
            // enumerate directly would otherwise wait for ever, as one thread can't lock a
            // std::mutex twice.
            const std::scoped_lock locked(lock);
            result = {std::move(devices), std::move(messages)};
        }
        changed.emit();
    }
    Result enumerate() override {
        const std::scoped_lock locked(lock);
        ++scans;
        // The copy is made while the lock is still held.
        return result;
    }

    void search() override { ++searches; }

    std::atomic<int> scans = 0;
    int searches = 0;

  private:
    std::mutex lock;
    Result result;
};

/// Records the questions, and answers `Proceed` unless a test has set another answer.
class ScriptedUser final : public UserTaskDelegate {
  public:
    using Info = Display::DeviceInfo;
    using File = Display::FirmwareFileInfo;
    using Result = UserTaskResult;

    Result promptSaveSetup(const UserTask& task) override { return reply(task, "save"); }
    Result waitForDisplayConnection(const UserTask& task, const quor::Signal<>&) override {
        return reply(task, "wait");
    }
    Result confirmEraseLog(const UserTask& task) override { return reply(task, "log"); }
    Result confirmDisplayTypeMismatch(const UserTask& task, const Info&, uint16_t) override {
        return reply(task, "type");
    }
    Result offerFirmwareUpdate(const UserTask& task, const Info&, const File&) override {
        return reply(task, "offer");
    }
    Result confirmRequiredFirmwareUpdate(const UserTask& task, const Info&, const File&) override {
        return reply(task, "required");
    }
    Result confirmSetupMemory(const UserTask& task, uint64_t, uint64_t) override {
        return reply(task, "memory");
    }
    void reportSetupNotOpen(const UserTask& task) override { reply(task, "not open"); }
    void reportTaskError(const UserTask& task, const quor::String&) override { reply(task, "error"); }

    std::map<std::string, Result> answers;
    std::vector<std::string> asked;
    std::function<void()> doesFirst;      ///< called before each answer
    const wxWindow* lastParent = nullptr; ///< the window over which the last question was shown

  private:
    Result reply(const UserTask& task, const std::string& question) {
        lastParent = task.parent;
        asked.push_back(question);
        // Runs once the question is recorded but before the answer is looked up, so it can still
        // change answers.
        if (doesFirst) doesFirst();
        return answers.contains(question) ? answers[question] : Result::Proceed;
    }
};

// Each call makes a new factory, so tests that pass a fresh one rely on the model comparing
// displays, not pointers.
inline Display::DriverFactoryPtr factoryOf(const Display::SimulatedDisplay& display,
                                           const Display::Patience& patience = {}) {
    return std::make_shared<Display::DriverFactoryEthernet>(display.presence(), patience);
}

/// Returns bytes that can't be compressed, and that differ in each block.
inline std::string noise(size_t size) {
    std::string bytes(size, '\0');
    uint32_t state = uint32_t(size);
    // Unsigned arithmetic wraps at 32 bits. The top byte is taken because the low bits of such a
    // generator repeat after few steps. The same size gives the same bytes.
    for (char& byte : bytes) byte = char((state = state * 1664525 + 1013904223) >> 24);
    return bytes;
}

/// A controller with one simulated display, which is selected.
struct AttachedDisplay {
    using State = Display::SimulatedDisplay::State;

    // Members are initialised in the order of their declaration, so listed exists before it is
    // handed to the controller, which then owns it. user is declared before the controller too,
    // and so outlives it.
    explicit AttachedDisplay(wxWindow* window = nullptr)
        : controller(std::make_unique<Display::DriverController>(window, user,
                                                                 std::unique_ptr<ListedDevices>(listed))) {
        use("JW6");
    }

    void use(std::string_view model, const Display::Patience& patience = {}) {
        display.emplace(Display::SimulatedDisplay::recordOf(model, 4711));
        attach({factoryOf(*display, patience)});
    }
    /// Attaches displays, and selects the first.
    void attach(const std::vector<Display::DriverFactoryPtr>& devices) {
        listed->attach(devices);
        // Events are handled by hand, as the constructor comes here before a test can wait for
        // anything.
        while (controller->deviceModel().isBusy()) {
            wxAppConsole::GetInstance()->ProcessPendingEvents();
            wxAppConsole::GetInstance()->ProcessIdle();
        }
        // devices must hold at least one display.
        controller->deviceModel().selectDevice(devices.front());
    }

    std::optional<Display::SimulatedDisplay> display;
    ScriptedUser user;
    ListedDevices* const listed = new ListedDevices;
    std::unique_ptr<Display::DriverController> controller;
};
