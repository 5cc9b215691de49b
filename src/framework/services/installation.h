#pragma once

#include <optional>

#include "framework/base/string.h"

namespace quor {

/// Finds a file or folder that comes with the program, such as "help/index.html".
std::optional<String> findInstalledFile(const String& relativePath);

} // namespace quor
