#pragma once

#include "framework/services/quick_look.h"

class wxWindow;

/// Returns what the system knows about a file or folder. Shows the progress if that takes long, as a disk may
/// have to start first. If the user aborts it, the result is empty.
quor::QuickLook lookWithProgress(wxWindow* window, const quor::String& path);
