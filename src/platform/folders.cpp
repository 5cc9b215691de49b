/*
 * Asks GLib for the user's standard folders and returns them as paths, without making them. The
 * scratch folder prefers a usable TMPDIR, and the program's own path is read from /proc.
 */
#include "platform/folders.h"

#include <cstdlib>
#include <system_error>

#include <glib.h>

#include "platform/volumes.h"

namespace platform {

namespace {

std::filesystem::path userFolder(GUserDirectory kind) {
    const char* const folder = g_get_user_special_dir(kind);
    // GLib returns null for a folder that the desktop doesn't define, and no path can be made from
    // null.
    return folder ? folder : homeFolder();
}

} // namespace

std::filesystem::path configurationFolder() {
    return g_get_user_config_dir();
}

std::filesystem::path stateFolder() {
    return g_get_user_state_dir();
}

std::filesystem::path dataFolder() {
    return g_get_user_data_dir();
}

std::filesystem::path cacheFolder() {
    return g_get_user_cache_dir();
}

std::filesystem::path documentsFolder() {
    return userFolder(G_USER_DIRECTORY_DOCUMENTS);
}

std::filesystem::path downloadsFolder() {
    return userFolder(G_USER_DIRECTORY_DOWNLOAD);
}

std::filesystem::path homeFolder() {
    return g_get_home_dir();
}

std::filesystem::path scratchFolder() {
    const char* const named = std::getenv("TMPDIR");
    // An unset, empty or relative TMPDIR is passed over, as is one on a volume in memory, which
    // large files would fill.
    const bool isUsable = named && *named == '/' && volumeKindAt(named) != VolumeKind::Memory;
    return isUsable ? std::filesystem::path(named) : cacheFolder();
}

std::filesystem::path runtimeFolder() {
    return g_get_user_runtime_dir();
}

std::filesystem::path executablePath() {
    std::error_code unknown;
    // With the error code, a failure gives an empty path instead of an exception.
    return std::filesystem::read_symlink("/proc/self/exe", unknown);
}

} // namespace platform
