#include "platform/desktop.h"

#include <gio/gio.h>

#include <memory>
#include <string_view>

namespace platform {

namespace {

struct Release {
    void operator()(void* object) const { g_object_unref(object); }
    void operator()(char* text) const { g_free(text); }
    void operator()(GVariant* value) const { g_variant_unref(value); }
    void operator()(GKeyFile* content) const { g_key_file_free(content); }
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

std::optional<DesktopLink> readDesktopLink(const std::filesystem::path& file) {
    const Owned<GKeyFile> content(g_key_file_new());
    if (!g_key_file_load_from_file(content.get(), file.c_str(), G_KEY_FILE_NONE, nullptr))
        return std::nullopt;
    const auto text = [&](const char* key) {
        return Owned<char>(
            g_key_file_get_locale_string(content.get(), G_KEY_FILE_DESKTOP_GROUP, key, nullptr, nullptr));
    };
    const Owned<char> type = text(G_KEY_FILE_DESKTOP_KEY_TYPE), url = text(G_KEY_FILE_DESKTOP_KEY_URL);
    if (!type || !url || std::string_view(type.get()) != G_KEY_FILE_DESKTOP_TYPE_LINK) return std::nullopt;
    const auto target = pathFromFileUrl(url.get());
    if (!target) return std::nullopt;
    const Owned<char> name = text(G_KEY_FILE_DESKTOP_KEY_NAME);
    return DesktopLink{name ? name.get() : "", *target};
}

bool writeDesktopLink(const std::filesystem::path& file, const DesktopLink& link) {
    const Owned<GKeyFile> content(g_key_file_new());
    const auto set = [&](const char* key, const char* text) {
        g_key_file_set_string(content.get(), G_KEY_FILE_DESKTOP_GROUP, key, text);
    };
    set(G_KEY_FILE_DESKTOP_KEY_TYPE, G_KEY_FILE_DESKTOP_TYPE_LINK);
    set(G_KEY_FILE_DESKTOP_KEY_NAME, link.name.c_str());
    set(G_KEY_FILE_DESKTOP_KEY_URL, urlOf(link.target).get());
    return g_key_file_save_to_file(content.get(), file.c_str(), nullptr);
}

} // namespace platform
