#pragma once

#include "framework/services/quick_look.h"

class wxWindow;

/// Returns what the system knows about a file or folder. Shows the progress if a disk answers slowly. If the
/// user aborts, the result is empty.
quor::QuickLook lookWithProgress(wxWindow* window, const quor::String& path);
