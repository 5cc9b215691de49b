#include "app/shell/display_status.h"

#include "app/shell/shell.h"
#include "app/shell/status_bar.h"
#include "devices/attached_display_panel.h"
#include "devices/dialogs/device_task_dialog.h"
#include "devices/tasks/driver_controller.h"
#include "setup/panels/main_window.h"
#include "widgets/frames/frame.h"

void addDisplayStatus(Shell& shell) {
    auto* const panel = new AttachedDisplayPanel(&shell.statusBar);
    panel->setDeviceModel(&shell.devices.deviceModel());
    shell.statusBar.setIndicator(StatusBar::Indicator::AttachedDisplay, panel);
    shell.devices.deviceModel().currentDeviceChanged.connect(
        &shell.window, [](const Display::DriverFactoryPtr& device) {
            if (MainWindow* const window = MainWindow::instance())
                window->setCanDisplayLog(!device || device->driverInfo().logger != Display::Support::No);
        });
}

bool mayAbortDisplayTasks(Shell& shell) {
    constexpr AbortQuestion question = {
        "Abort Display Task?",
        "A display task is currently in progress.\r\nClosing the program will abort it.", "Abort task",
        "The operation will be terminated."};
    return !shell.devices.hasRunningTasks() || question.ask(shell.window, &shell.devices.allTasksEnded());
}
