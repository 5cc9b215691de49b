#pragma once

#include <memory>

#include "devices/driver_factory.h"
#include "widgets/frames/dialog.h"

class DeviceListUI;
class TaskProgressPage;

namespace Display {
class DriverController;
class Task;
} // namespace Display

namespace qwx {
class PageContainer;
class Panel;
} // namespace qwx

/// What the user is asked who wants to end a task while it runs. The texts are translated later.
struct AbortQuestion {
    const char* heading;
    const char* text;
    const char* label;
    const char* note;

    /// Whether the task shall end. The question has the window's title, and goes with the signal.
    bool ask(wxTopLevelWindow& window, const quor::Signal<>* ended = nullptr) const;
};

constexpr AbortQuestion abortUploadQuestion = {
    "Abort Upload?", "An upload is currently in progress.\r\nClosing the upload window will abort it.",
    "Abort upload", "The upload will be terminated."};

/// Runs one task on a display that the user chooses: first a page with the displays and the task's options,
/// then the task's messages. It isn't modal, and destroys itself when it is closed.
class DeviceTaskDialog : public qwx::Dialog {
  public:
    /// Cancels a task that still runs.
    ~DeviceTaskDialog() override;

    /// Does nothing without a fitting display, and when a task has been started before.
    void start();
    /// Ends the task, or else closes the dialog.
    void cancel() override;
    bool isRunning() const { return task != nullptr; }
    /// Whether it can only be closed now.
    bool isFinished() const { return isReported; }

    qwx::PageContainer* const pages;
    qwx::Panel* const optionsPage;
    DeviceListUI* const deviceList;
    TaskProgressPage* const progressPage;
    qwx::Button* const actionButton;
    qwx::Button* const cancelButton;

  protected:
    struct Description {
        const char* title;
        const char* name; ///< of the window
        const char* geometryKey;
        const char* actionIcon;
        // Help keys. The button that cancels gets another one when the task has ended.
        const char* headingKey; ///< may be null
        const char* actionKey;
        const char* cancelKey;
        const char* closeOkKey;
        const char* closeErrorKey;
        AbortQuestion abortQuestion;
        bool isForSetup = false; ///< sends the open one
    };

    /// The controller may end first.
    DeviceTaskDialog(wxWindow* parent, Display::DriverController& controller, const Description& description);
    /// Ends the heir's constructor. Its options, which are children of the options page, stand below the
    /// displays.
    void layOut(const std::vector<wxWindow*>& options = {});

    /// For the controller's selected display, which is the one selected here. Null leaves the dialog as it
    /// is; what is thrown is shown.
    virtual std::shared_ptr<Display::Task> createTask(Display::DriverController& controller) = 0;
    virtual bool accepts(const Display::DriverFactory&) const { return true; }
    /// What it throws is shown.
    virtual void taskSucceeded(Display::Task&) {}

    void updateActionButton();
    void onClose(wxCloseEvent& event) override;

    Description description;
    const quor::GuardedPtr<Display::DriverController> controller;

  private:
    bool canStart() const;
    void finish();
    void onReturn(wxActivateEvent& event);

    std::shared_ptr<Display::Task> task; // while it runs
    bool isStarting = false;
    bool isReported = false;
};
