#pragma once

#include <optional>
#include <string>

namespace platform {

/// Where the outlines of a font are: a file can hold several faces.
struct FontFile {
    std::string path;
    unsigned face = 0;
};

/// The installed font of a family (in any case) that comes nearest to a weight, 400 being normal and 700
/// bold, and a slant. Nothing when there is no such family, except for "serif", "sans-serif" and "monospace":
/// these stand for the families that the user prefers. May be called from any thread.
std::optional<FontFile> findFont(const std::string& family, int weight, bool italic);

} // namespace platform
