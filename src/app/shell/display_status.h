#pragma once

struct Shell;

/// The main window follows the selected display: its name in the status bar, and whether it logs.
void addDisplayStatus(Shell& shell);
/// Asks the user while a display's task runs. They go on until they are cancelled.
bool mayAbortDisplayTasks(Shell& shell);
