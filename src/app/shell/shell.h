#pragma once

#include "app/shell/file_openers.h"
#include "app/shortcuts/main_frame_actions.h"

class AppUpdater;
class ConfigureTab;
class MainDockPanel;
class SetupCommands;
class StatusBar;
class Workspace;

namespace Display {
class DriverController;
}

namespace qwx {
class Frame;
}

/// The parts of the main window that the features listed in app/plug_ins.cpp extend. The shell lives as long
/// as the window, so commands may hold a reference to it.
struct Shell {
    qwx::Frame& window;
    MainFrameActions& actions;
    FileOpeners& openers;
    SetupCommands& setups;
    ConfigureTab& pages;
    StatusBar& statusBar;
    MainDockPanel& area; ///< where tool windows dock
    Workspace& workspace;
    AppUpdater& updater;
    Display::DriverController& devices;

    /// Called before the user closes the window. To keep it open, tell the user why and return false.
    std::vector<std::function<bool()>> closeChecks{};
};
