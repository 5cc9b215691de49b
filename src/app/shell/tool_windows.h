#pragma once

struct Shell;

/// Adds the windows that exist only once, and the commands that show them: dialogs that aren't modal, and
/// panels that dock.
void addToolWindows(Shell& shell);
