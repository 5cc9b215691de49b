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

/// The question that is asked when the user wants to end a running task. `ask` translates the texts.
struct AbortQuestion {
    const char* heading;
    const char* text;
    const char* label;
    const char* note;

    /// Asks the user, and returns true if the task should end. The question closes when `ended` is emitted.
    bool ask(wxTopLevelWindow& window, const quor::Signal<>* ended = nullptr) const;
};

constexpr AbortQuestion abortUploadQuestion = {
    "Abort Upload?", "An upload is currently in progress.\r\nClosing the upload window will abort it.",
    "Abort upload", "The upload will be terminated."};

/// Runs one task on a display that the user chooses. First it shows a page with the displays and the task's
/// options, and then the task's messages. It isn't modal, and destroys itself when it is closed.
class DeviceTaskDialog : public qwx::Dialog {
  public:
    /// Cancels the task if it is still running.
    ~DeviceTaskDialog() override;

    /// Starts the task, if a suitable display is selected.
    void start();
    /// Cancels the running task. If there is none, closes the dialog.
    void cancel() override;
    bool isRunning() const { return task != nullptr; }
    /// True if the task has ended, so that the dialog can only be closed.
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
        const char* name; ///< the name of the window
        const char* geometryKey;
        const char* actionIcon;
        // Help keys. When the task has ended, the cancel button gets one of the last two.
        const char* headingKey; ///< may be null
        const char* actionKey;
        const char* cancelKey;
        const char* closeOkKey;
        const char* closeErrorKey;
        AbortQuestion abortQuestion;
        bool isForSetup = false; ///< true if the task sends the open setup
    };

    /// The controller may be destroyed before the dialog.
    DeviceTaskDialog(wxWindow* parent, Display::DriverController& controller, const Description& description);
    /// Arranges the controls. Derived classes call it at the end of their constructor. `options` are children
    /// of the options page, and stand below the displays.
    void layOut(const std::vector<wxWindow*>& options = {});

    /// Makes the task for the controller's selected display. If it returns null, the dialog stays as it is.
    /// Exceptions are shown to the user.
    virtual std::shared_ptr<Display::Task> createTask(Display::DriverController& controller) = 0;
    virtual bool accepts(const Display::DriverFactory&) const { return true; }
    /// Called when the task has succeeded. Exceptions are shown to the user.
    virtual void taskSucceeded(Display::Task&) {}

    void updateActionButton();
    void onClose(wxCloseEvent& event) override;

    Description description;
    const quor::GuardedPtr<Display::DriverController> controller;

  private:
    bool canStart() const;
    void finish();
    void onReturn(wxActivateEvent& event);

    std::shared_ptr<Display::Task> task; // null unless it runs
    bool isStarting = false;
    bool isReported = false;
};
