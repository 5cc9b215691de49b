#pragma once

struct Shell;

/// Adds the commands that convert the open setup, or one from a file, to another type of display. The result
/// replaces the open setup, after the user was asked about unsaved changes.
void addConversionCommands(Shell& shell);
