#pragma once

#include <filesystem>

/// The user's folders, as the desktop defines them. They may not exist yet.
namespace platform {

/// For the settings of programs.
std::filesystem::path configurationFolder();
/// For data that programs write about their own work, such as logs.
std::filesystem::path stateFolder();
/// For data that programs install or download.
std::filesystem::path dataFolder();
/// For files that can be made again.
std::filesystem::path cacheFolder();
/// For the files that the user makes. This is the home folder if the desktop defines no other.
std::filesystem::path documentsFolder();
/// For the user's downloads. This is the home folder if the desktop defines no other.
std::filesystem::path downloadsFolder();
std::filesystem::path homeFolder();

/// For temporary files, which may be large. This is the folder that TMPDIR names, or else the cache folder.
std::filesystem::path scratchFolder();
/// For sockets and locks. Only this user has access, and the folder is empty after a restart. This is the
/// cache folder if the session has no runtime folder.
std::filesystem::path runtimeFolder();

/// Returns the path of the running program; empty if the system can't tell it.
std::filesystem::path executablePath();

} // namespace platform
