#pragma once

struct Shell;

/// Adds the commands that the active panel carries out.
void addPanelCommands(Shell& shell);
