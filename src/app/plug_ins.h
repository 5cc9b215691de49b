#pragma once

struct Shell;

/// Adds what the features contribute to setups: steps of loading, checks, and what is done before saving.
/// Call this before the first setup is opened.
void plugIntoSetups();

/// Adds the features' commands, file openers and tool windows to a new main window.
void plugIntoShell(Shell& shell);
