#pragma once

#include <filesystem>

/// The user's folders, as the desktop names them. They may be missing still.
namespace platform {

/// For what programs remember of their user's wishes.
std::filesystem::path configurationFolder();
/// For the files that the user makes. The home folder when the desktop names no other.
std::filesystem::path documentsFolder();

} // namespace platform
