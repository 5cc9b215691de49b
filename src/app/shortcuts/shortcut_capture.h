#pragma once

#include <optional>

#include <wx/accel.h>

class wxWindow;

/// Waits until the user presses keys that can be a shortcut, and returns the shortcut. Keys for typing and
/// moving are refused, unless they are the command's usual shortcut. Returns nothing if the user presses
/// Escape or closes the window.
std::optional<wxAcceleratorEntry> askForShortcut(wxWindow* parent, const wxAcceleratorEntry& usual);
