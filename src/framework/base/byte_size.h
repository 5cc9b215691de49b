#pragma once

#include <cstdint>

#include "framework/base/string.h"

namespace quor {

/// Returns a text such as "812 B" or "1.50 MiB".
String formatByteSize(uint64_t bytes);

} // namespace quor
