#pragma once

#include <optional>

#include <wx/accel.h>

class wxWindow;

/// Waits for keys that can be a shortcut, Escape among them. Nothing when the user closes the window instead.
std::optional<wxAcceleratorEntry> askForShortcut(wxWindow* parent);
