#pragma once

#include "framework/base/string.h"

class RecentFiles;
class SetupCommands;
class wxWindow;

/// Offers what CAN ports had captured, and finds the setup with which the user begins: unsaved changes or the
/// last one, unless the user wants to choose, has given up another file, or the last run has crashed. At its
/// end a setup is open, or the window is closing.
class StartUpSetup {
  public:
    StartUpSetup(wxWindow& window, SetupCommands& commands, RecentFiles& recentFiles)
        : window(window), commands(commands), recentFiles(recentFiles) {}

    /// The file is one with which the program was started: the user hasn't waited until its disk answered.
    void open(bool wasCleanShutdown, bool hasGivenUpFile = false);

  private:
    /// Offers the changes that earlier runs couldn't save. True once the user has taken some.
    bool restoreUnsaved();
    bool openLast();
    bool openDemo();
    /// Offers all ways to begin until one of them succeeds.
    void choose(const quor::String& text);
    quor::String lastPath() const;

    wxWindow& window;
    SetupCommands& commands;
    RecentFiles& recentFiles;
};

// Whether the program opens the last setup by itself, as the user has chosen.
bool opensLastSetupAtStartup();
void setOpensLastSetupAtStartup(bool opens);
