#pragma once

#include <filesystem>

/// The user's folders, as the desktop names them. They may be missing still.
namespace platform {

/// For what programs remember of their user's wishes.
std::filesystem::path configurationFolder();
/// For what programs remember of their own doings, such as logs.
std::filesystem::path stateFolder();
/// For data that programs bring or fetch.
std::filesystem::path dataFolder();
/// For what can be made again.
std::filesystem::path cacheFolder();
/// For the files that the user makes. The home folder when the desktop names no other.
std::filesystem::path documentsFolder();
/// For what the user fetches from elsewhere. The home folder when the desktop names no other.
std::filesystem::path downloadsFolder();
std::filesystem::path homeFolder();

/// For scratch files, which may be large: the folder that the user's environment names, unless that lies in
/// memory, else the one for what can be made again.
std::filesystem::path scratchFolder();
/// For sockets and locks, open to this user alone and empty after a restart. A folder of the cache when the
/// session has none.
std::filesystem::path runtimeFolder();

/// The program that runs; empty when the system doesn't tell.
std::filesystem::path executablePath();

} // namespace platform
