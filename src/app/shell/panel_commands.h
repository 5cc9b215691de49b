#pragma once

struct Shell;

/// Adds the commands that work on the active panel.
void addPanelCommands(Shell& shell);
