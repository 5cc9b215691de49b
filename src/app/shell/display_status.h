#pragma once

struct Shell;

/// Shows in the main window which display is selected, and whether it logs.
void addDisplayStatus(Shell& shell);
/// Asks the user whether running tasks on displays may be cancelled. Returns true if so, or if none runs. The
/// tasks go on until their caller cancels them.
bool mayAbortDisplayTasks(Shell& shell);
