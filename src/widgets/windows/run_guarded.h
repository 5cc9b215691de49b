#pragma once

#include <functional>

class wxWindow;

/// Runs a command of the user. If the command throws, shows the reason over the window, and returns true.
bool runGuarded(wxWindow* window, const std::function<void()>& command);
