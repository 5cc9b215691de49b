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

/// The parts of the main window that features plug into, by their line in app/plug_ins.cpp. It lives as long
/// as the window, so commands may hold it by reference.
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

    /// Asked before the user closes the window. One that refuses has told them why.
    std::vector<std::function<bool()>> closeChecks{};
};
