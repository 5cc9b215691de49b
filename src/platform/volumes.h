#pragma once

#include <filesystem>
#include <string>
#include <vector>

/// Lists mounted volumes. For the free space, see `std::filesystem::space`.
namespace platform {

enum class VolumeKind { Removable, Fixed, Network, Optical, Memory };

struct Volume {
    std::filesystem::path folder;
    std::string name;
    VolumeKind kind;
};

/// Returns the volumes that users know of, and not those that are parts of the system.
std::vector<Volume> mountedVolumes();
/// Returns the kind of volume that a path is on. Nothing needs to exist at the path.
VolumeKind volumeKindAt(const std::filesystem::path& path);

} // namespace platform
