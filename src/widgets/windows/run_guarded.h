#pragma once

#include <functional>

class wxWindow;

/// Runs a command of the user. When it throws, the reason is shown over the window, and the answer is true:
/// the command has failed.
bool runGuarded(wxWindow* window, const std::function<void()>& command);
