#pragma once

#include <cstdint>

#include "framework/base/string.h"

namespace quor {

/// "812 B", and from 1024 on with two decimals in "KiB", "MiB", "GiB" or "TiB".
String formatByteSize(uint64_t bytes);

} // namespace quor
