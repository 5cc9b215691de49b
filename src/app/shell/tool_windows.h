#pragma once

struct Shell;

/// Adds the windows of which there is only one each, and the commands that show them: dialogs that aren't
/// modal, and panels that dock. Each has a row in a table of the source.
void addToolWindows(Shell& shell);
