#include "framework/base/byte_size.h"

#include <array>

namespace quor {

String formatByteSize(uint64_t bytes) {
    constexpr std::array units = {"KiB", "MiB", "GiB", "TiB"};
    if (bytes < 1024) return String("%0 B").arg(bytes);
    double size = static_cast<double>(bytes) / 1024;
    size_t unit = 0;
    for (; size >= 1024 && unit + 1 < units.size(); ++unit) size /= 1024;
    return String("%0 %1").arg(size, 0, 'f', 2).arg(units[unit]);
}

} // namespace quor
