/*
 * Makes a subfolder of the runtime folder and returns a path in it.
 */
#include "platform/local_socket.h"

#include "platform/folders.h"

namespace platform {

std::filesystem::path localSocketPath(const std::string& name) {
    const auto folder = runtimeFolder() / "varneth";
    std::filesystem::create_directories(folder);
    // Set on every call, so a folder that already existed is restricted too.
    std::filesystem::permissions(folder, std::filesystem::perms::owner_all);
    return folder / name;
}

} // namespace platform
