#include "platform/desktop.h"

#include <gio/gio.h>

#include <memory>

namespace platform {

namespace {

struct Release {
    void operator()(void* object) const { g_object_unref(object); }
    void operator()(char* text) const { g_free(text); }
    void operator()(GVariant* value) const { g_variant_unref(value); }
};
template <class Type>
using Owned = std::unique_ptr<Type, Release>;

Owned<GFile> fileAt(const std::filesystem::path& path) {
    return Owned<GFile>(g_file_new_for_path(path.c_str()));
}

Owned<char> urlOf(const std::filesystem::path& path) {
    return Owned<char>(g_file_get_uri(fileAt(path).get()));
}

/// File managers that serve this call select the file. A hung one must not hold the caller up.
bool revealInFileManager(const std::filesystem::path& path) {
    constexpr int patience = 2000; // milliseconds
    const Owned<GDBusConnection> session(g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr));
    if (!session) return false;
    const Owned<char> url = urlOf(path);
    const char* const urls[] = {url.get(), nullptr};
    const Owned<GVariant> answer(g_dbus_connection_call_sync(
        session.get(), "org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
        "org.freedesktop.FileManager1", "ShowItems", g_variant_new("(^ass)", urls, ""), nullptr,
        G_DBUS_CALL_FLAGS_NONE, patience, nullptr, nullptr));
    return answer != nullptr;
}

} // namespace

bool openOnDesktop(const std::filesystem::path& path) {
    return g_app_info_launch_default_for_uri(urlOf(path).get(), nullptr, nullptr);
}

bool revealOnDesktop(const std::filesystem::path& path) {
    return revealInFileManager(path) || openOnDesktop(path.parent_path());
}

bool moveToTrash(const std::filesystem::path& path) {
    return g_file_trash(fileAt(path).get(), nullptr, nullptr);
}

bool runAsAdministrator(const std::filesystem::path& program, const std::vector<std::string>& arguments) {
    std::vector<const char*> command = {"pkexec", program.c_str()};
    for (const std::string& argument : arguments) command.push_back(argument.c_str());
    command.push_back(nullptr);
    const Owned<GSubprocess> started(g_subprocess_newv(command.data(), G_SUBPROCESS_FLAGS_NONE, nullptr));
    return started != nullptr;
}

std::optional<std::filesystem::path> pathFromFileUrl(const std::string& url) {
    char* host = nullptr;
    const Owned<char> path(g_filename_from_uri(url.c_str(), &host, nullptr));
    const Owned<char> ownedHost(host);
    const bool isHere = !host || g_ascii_strcasecmp(host, "localhost") == 0;
    if (!path || !isHere) return std::nullopt;
    return path.get();
}

} // namespace platform
