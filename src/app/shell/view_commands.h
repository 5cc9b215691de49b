#pragma once

struct Shell;

/// Adds the commands for the main window as a whole: its appearance, full screen, the audit, help, and the
/// end of the program.
void addViewCommands(Shell& shell);
