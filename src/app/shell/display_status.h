#pragma once

struct Shell;

/// Shows in the main window which display is selected, and whether it can log.
void addDisplayStatus(Shell& shell);
/// Asks the user whether running tasks on displays may be cancelled. Returns true if so, or if none runs.
/// Doesn't cancel the tasks itself.
bool mayAbortDisplayTasks(Shell& shell);
