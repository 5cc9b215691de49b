#pragma once

#include <cstdint>

#include "framework/base/string.h"

namespace quor {

/// Returns a size such as "812 B". From 1024 on, it has two decimals, and is given in "KiB", "MiB", "GiB" or
/// "TiB".
String formatByteSize(uint64_t bytes);

} // namespace quor
