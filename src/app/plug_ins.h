#pragma once

struct Shell;

/// Gives setups all that the program's features add to them: loading steps, checks, what is done before
/// saving. It needs no window and no display, and is called before the first setup is opened. A second call
/// does nothing.
void plugIntoSetups();

/// Gives a new main window the features' commands, file openers and tool windows.
void plugIntoShell(Shell& shell);
