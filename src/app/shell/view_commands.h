#pragma once

struct Shell;

/// The commands for the main window as a whole: its theme, its arrangement, its end.
void addViewCommands(Shell& shell);
