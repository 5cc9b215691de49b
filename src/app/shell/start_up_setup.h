#pragma once

#include "framework/base/string.h"

class RecentFiles;
class SetupCommands;
class wxWindow;

/// Opens the setup with which the user begins: one with unsaved changes of an earlier run, or else the last
/// one. After a crash, or if the settings say so, the user chooses the setup. At the end a setup is open, or
/// the window is closing.
class StartUpSetup {
  public:
    StartUpSetup(wxWindow& window, SetupCommands& commands, RecentFiles& recentFiles)
        : window(window), commands(commands), recentFiles(recentFiles) {}

    /// `hasGivenUpFile` is true if the disk of a named file hasn't answered.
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
