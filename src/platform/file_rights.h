#pragma once

#include <filesystem>

namespace platform {

/// Gives an open file the rights of another file, as far as the system allows that. Other users never get
/// more rights than before. Does nothing if `from` is a link or doesn't exist.
void copyRights(const std::filesystem::path& from, int to);

} // namespace platform
