#pragma once

struct Shell;

/// Adds what the features contribute to setups: steps of loading, checks, and what is done before saving.
/// Needs no window, and is called before the first setup is opened. A second call does nothing.
void plugIntoSetups();

/// Adds the features' commands, file openers and tool windows to a new main window.
void plugIntoShell(Shell& shell);
