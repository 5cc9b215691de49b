#pragma once

#include <filesystem>
#include <string>

namespace platform {

/// Returns the path of a socket by which programs of the same user find each other. Other users have no
/// access. Throws a `std::filesystem::filesystem_error` if the folder can't be made.
std::filesystem::path localSocketPath(const std::string& name);

} // namespace platform
