#pragma once

#include "framework/base/string.h"

class RecentFiles;
class SetupCommands;
class wxWindow;

/// Opens the setup with which the user begins: one with unsaved changes of an earlier run, or else the last
/// one. The user chooses instead if the last run has crashed, if the file that was named at the start is on a
/// disk that doesn't answer, or if the settings say so. Also offers unsaved captures of CAN ports. At the end
/// a setup is open, or the window is closing.
class StartUpSetup {
  public:
    StartUpSetup(wxWindow& window, SetupCommands& commands, RecentFiles& recentFiles)
        : window(window), commands(commands), recentFiles(recentFiles) {}

    /// `hasGivenUpFile` is true if the user hasn't waited for the disk of a file that was named at the start.
    void open(bool wasCleanShutdown, bool hasGivenUpFile = false);

  private:
    /// Offers the unsaved changes of earlier runs. True if the user has restored some.
    bool restoreUnsaved();
    bool openLast();
    bool openDemo();
    /// Shows all ways to begin until one of them succeeds.
    void choose(const quor::String& text);
    quor::String lastPath() const;

    wxWindow& window;
    SetupCommands& commands;
    RecentFiles& recentFiles;
};

// The user's setting whether the program opens the last setup at its start.
bool opensLastSetupAtStartup();
void setOpensLastSetupAtStartup(bool opens);
