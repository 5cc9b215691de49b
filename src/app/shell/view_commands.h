#pragma once

struct Shell;

/// The commands for the main window as a whole: how it looks and shows things, the audit, help, its end.
void addViewCommands(Shell& shell);
