#pragma once

#include <functional>

struct Shell;
class wxWindow;

/// The windows that exist once, and the commands that show them.
void addToolWindows(Shell& shell);

/// Raises the main window's dialog of a name, or shows the one that `make` answers, which has that name.
void showSingleDialog(Shell& shell, const char* name, const std::function<wxWindow*()>& make);
