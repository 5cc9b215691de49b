#pragma once

#include <optional>

#include "framework/base/string.h"

namespace quor {

/// A file or folder that comes with the program, such as "help/index.html": beside the program, else where it
/// is installed.
std::optional<String> findInstalledFile(const String& relativePath);

} // namespace quor
