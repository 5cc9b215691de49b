#pragma once

struct Shell;

/// The commands that convert the open setup, or that of a file, to another type of display. The result takes
/// the place of the open setup, once the user was asked for its changes.
void addConversionCommands(Shell& shell);
