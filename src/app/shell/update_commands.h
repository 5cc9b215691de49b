#pragma once

struct Shell;

/// Adds the commands that look for updates, if a server for them is known.
void addUpdateCommands(Shell& shell);
