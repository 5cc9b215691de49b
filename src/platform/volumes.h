#pragma once

#include <filesystem>
#include <string>
#include <vector>

/// What is mounted. `std::filesystem::space` tells the free space there.
namespace platform {

enum class VolumeKind { Removable, Fixed, Network, Optical, Memory };

struct Volume {
    std::filesystem::path folder;
    std::string name;
    VolumeKind kind;
};

/// The volumes that a user thinks of as such, and not those that the system is made of.
std::vector<Volume> mountedVolumes();
/// What the path lies on; it may be missing still.
VolumeKind volumeKindAt(const std::filesystem::path& path);

} // namespace platform
