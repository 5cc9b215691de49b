#pragma once

#include <compare>
#include <cstdint>

#include "framework/base/string.h"

namespace quor {

/// The version of a program or of what it wrote. Versions compare by their numbers, the first one first.
struct FileVersion {
    uint32_t major = 0;
    uint32_t minor = 0;
    uint32_t release = 0;
    uint32_t build = 0;

    auto operator<=>(const FileVersion&) const = default;

    /// The numbers with points between them; a build of 0 is left out.
    String toString() const;
};

/// Reads up to four numbers with points between them. What is missing or no number stays 0.
FileVersion parseVersion(const String& text);

} // namespace quor
