#pragma once

struct Shell;

/// Shows in the main window which display is selected, and whether it can log.
void addDisplayStatus(Shell& shell);
/// True if no tasks run on displays, or if the user agrees to abort them. Doesn't abort them itself.
bool mayAbortDisplayTasks(Shell& shell);
