#pragma once

class AppUpdater;
class MainFrameActions;

/// The commands of the main window that look for updates: those for which there is a server.
void addUpdateCommands(MainFrameActions& actions, AppUpdater& updater);
