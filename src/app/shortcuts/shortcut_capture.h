#pragma once

#include <optional>

#include <wx/accel.h>

class wxWindow;

/// Waits for keys that can be a shortcut. Those that typing and moving need are refused, unless they are the
/// command's usual one. Nothing when the user presses Escape or closes the window instead.
std::optional<wxAcceleratorEntry> askForShortcut(wxWindow* parent, const wxAcceleratorEntry& usual);
