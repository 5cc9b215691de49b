#pragma once

#include <optional>

#include "framework/base/string.h"

namespace quor {

/// Finds a file or folder that comes with the program, such as "help/index.html". Looks beside the program
/// first, then where its data are installed.
std::optional<String> findInstalledFile(const String& relativePath);

} // namespace quor
