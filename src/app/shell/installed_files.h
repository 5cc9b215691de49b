#pragma once

#include <optional>

#include "framework/base/string.h"

/// A file or folder that comes with the program, such as "help/index.html": beside the program, else where it
/// is installed.
std::optional<quor::String> findInstalledFile(const quor::String& relativePath);

/// Opens a page or a folder with the user's program for it. Throws a quor::Exception when the desktop
/// refuses.
void showOnDesktop(const quor::String& path);
