#pragma once

#include "framework/services/quick_look.h"

class wxWindow;

/// What the system tells of a file or folder for which the user waits: a disk may have to wake up first.
/// Unanswered once the user has aborted it.
quor::QuickLook lookWithProgress(wxWindow* window, const quor::String& path);
