#pragma once

#include <string_view>

#include "framework/base/string.h"

class wxWindow;

/// Replaces a file on a worker, while the user waits who has chosen it. False when he has aborted that: the
/// file stays then. Throws what keeps it from being written.
bool writeFileWithProgress(wxWindow* window, const quor::String& path, std::string_view bytes);
