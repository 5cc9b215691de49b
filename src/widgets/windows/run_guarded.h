#pragma once

#include <functional>

class wxWindow;

/// Runs a command of the user. If it throws, returns true, and shows the reason over the window unless the
/// user has aborted the command.
bool runGuarded(wxWindow* window, const std::function<void()>& command);
