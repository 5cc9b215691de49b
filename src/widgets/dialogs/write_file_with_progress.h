#pragma once

#include <string_view>

#include "framework/base/string.h"
#include "platform/file.h"

class wxWindow;

/// Replaces a file on a worker while the user waits. If he aborts, returns false and leaves the file
/// unchanged. Throws if the file can't be written.
bool writeFileWithProgress(wxWindow* window, const quor::String& path, std::string_view bytes,
                           platform::Links links = platform::Links::Follow);
