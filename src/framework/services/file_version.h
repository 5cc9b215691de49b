#pragma once

#include <compare>
#include <cstdint>

#include "framework/base/string.h"

namespace quor {

/// The version of a program, or of the program that wrote a file.
struct FileVersion {
    uint32_t major = 0;
    uint32_t minor = 0;
    uint32_t release = 0;
    uint32_t build = 0;

    auto operator<=>(const FileVersion&) const = default;

    /// Returns the numbers with points between them. Leaves out the build if it is 0.
    String toString() const;
};

/// Reads up to four numbers with points between them. Missing numbers are 0.
FileVersion parseVersion(const String& text);

} // namespace quor
