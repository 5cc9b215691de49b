#pragma once

struct Shell;

/// The commands of the main window that look for updates: those for which there is a server.
void addUpdateCommands(Shell& shell);
