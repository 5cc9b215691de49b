#pragma once

#include <filesystem>
#include <string>

namespace platform {

/// Where the socket of this name lies. Programs of this user find one another there, nobody else gets in.
/// Throws a `std::filesystem::filesystem_error` when the folder can't be made.
std::filesystem::path localSocketPath(const std::string& name);

} // namespace platform
