#pragma once

#include <string_view>

#include "framework/base/string.h"
#include "platform/file.h"

class wxWindow;

/// Replaces a file on a worker, while the user waits. False when he has aborted that: the file stays then.
/// Throws what keeps it from being written.
bool writeFileWithProgress(wxWindow* window, const quor::String& path, std::string_view bytes,
                           platform::Links links = platform::Links::Follow);
