/*
 * Sets up the program's main window and an automation server in the test's own process, and runs
 * Python clients against them. The server works with a shell made of the window's parts, so it has
 * to go before the window does.
 */
#pragma once

#include "app/automation/automation_server.h"
#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "app/settings/user_settings.h"
#include "devices/attached_display.h"
#include "support/modal_dialog_test.h"
#include "support/session_bus.h"
#include "support/temporary_folder.h"

/// The main window, which serves automation clients. Two displays are attached, and the user has selected the
/// first.
class AutomatedWindow : public WithSessionBus<ModalDialogTest>, protected AttachedDisplay {
  protected:
    AutomatedWindow() {
        quor::setAppSettings(&UserSettings::instance());
        plugIntoSetups();
        // The order gives the indices that clients use: `display` is 0 and `other` is 1.
        attach({factoryOf(*display), factoryOf(other)});
        window = new AppMainFrame;
        window->Show();
        const Shell& all = window->parts();
        // The parts are the window's own, except for the last, which is the test's controller.
        shell.emplace(Shell{all.window, all.actions, all.openers, all.setups, all.pages, all.statusBar,
                            all.area, all.workspace, all.updater, *controller});
        server.emplace(*shell, AutomationServer::Start::User);
    }
    ~AutomatedWindow() override {
        server.reset();
        if (window) window->Close(true);
        // A closed frame is deleted later by the event loop, so the loop must run until the weak
        // reference is null.
        EXPECT_TRUE(runUntil([&] { return !window; }));
        quor::setAppSettings(nullptr);
    }

    /// Runs a Python script that starts with the contents of client.py, and returns its output.
    std::string client(const std::string& script) {
        // The shell gets the script in single quotes, so the script itself must not contain any.
        // It runs in the temporary folder and can name files there without a path.
        return outputOfClient("QuorVarneth.Application",
                              "cd '" + folder.path.string() +
                                  "'; PYTHONDONTWRITEBYTECODE=1 PYTHONPATH='" CLIENT_FOLDER
                                  "' /usr/bin/python3 -c 'from client import *\n" +
                                  script + "'");
    }

    const TemporaryFolder folder;
    Display::SimulatedDisplay other{Display::SimulatedDisplay::recordOf("JW6", 4712)};
    wxWeakRef<AppMainFrame> window;
    std::optional<Shell> shell;
    std::optional<AutomationServer> server;
};
