#include "platform/desktop.h"

#include <stdexcept>
#include <string_view>

#include "platform/file_manager.h"
#include "platform/glib_pointer.h"

namespace platform {

namespace {

GlibPointer<GFile> fileAt(const std::filesystem::path& path) {
    return GlibPointer<GFile>(g_file_new_for_path(path.c_str()));
}

} // namespace

bool openOnDesktop(const std::filesystem::path& path) {
    return g_app_info_launch_default_for_uri(fileUrl(path).c_str(), nullptr, nullptr);
}

bool revealOnDesktop(const std::filesystem::path& path) {
    return showInFileManager(path) || openOnDesktop(path.parent_path());
}

bool moveToTrash(const std::filesystem::path& path) {
    return g_file_trash(fileAt(path).get(), nullptr, nullptr);
}

bool copyFile(const std::filesystem::path& from, const std::filesystem::path& to,
              const std::function<bool(std::uint64_t bytes)>& proceed) {
    struct Copying {
        const std::function<bool(std::uint64_t bytes)>& proceed;
        const GlibPointer<GCancellable> cancellable;
    };
    Copying copying = {proceed, GlibPointer<GCancellable>(g_cancellable_new())};
    const auto onProgress = [](goffset bytes, goffset, gpointer data) {
        const auto& running = *static_cast<const Copying*>(data);
        if (!running.proceed(std::uint64_t(bytes))) g_cancellable_cancel(running.cancellable.get());
    };
    constexpr auto flags = GFileCopyFlags(G_FILE_COPY_NOFOLLOW_SYMLINKS | G_FILE_COPY_ALL_METADATA);
    GError* failure = nullptr;
    g_file_copy(fileAt(from).get(), fileAt(to).get(), flags, copying.cancellable.get(), onProgress, &copying,
                &failure);
    const GlibPointer<GError> error(failure);
    if (g_cancellable_is_cancelled(copying.cancellable.get())) return false;
    if (error) throw std::runtime_error(error->message);
    return true;
}

std::string fileUrl(const std::filesystem::path& path) {
    return GlibPointer<char>(g_file_get_uri(fileAt(path).get())).get();
}

std::optional<std::filesystem::path> pathFromFileUrl(const std::string& url) {
    char* host = nullptr;
    const GlibPointer<char> path(g_filename_from_uri(url.c_str(), &host, nullptr));
    const GlibPointer<char> ownedHost(host);
    const bool isHere = !host || g_ascii_strcasecmp(host, "localhost") == 0;
    if (!path || !isHere) return std::nullopt;
    return path.get();
}

std::optional<DesktopLink> readDesktopLink(const std::filesystem::path& file) {
    std::error_code isGone;
    if (!std::filesystem::is_regular_file(file, isGone)) return std::nullopt;
    const GlibPointer<GKeyFile> content(g_key_file_new());
    if (!g_key_file_load_from_file(content.get(), file.c_str(), G_KEY_FILE_NONE, nullptr))
        return std::nullopt;
    const auto text = [&](const char* key) {
        return GlibPointer<char>(
            g_key_file_get_locale_string(content.get(), G_KEY_FILE_DESKTOP_GROUP, key, nullptr, nullptr));
    };
    const GlibPointer<char> type = text(G_KEY_FILE_DESKTOP_KEY_TYPE), url = text(G_KEY_FILE_DESKTOP_KEY_URL);
    if (!type || !url || std::string_view(type.get()) != G_KEY_FILE_DESKTOP_TYPE_LINK) return std::nullopt;
    const auto target = pathFromFileUrl(url.get());
    if (!target) return std::nullopt;
    const GlibPointer<char> name = text(G_KEY_FILE_DESKTOP_KEY_NAME);
    return DesktopLink{name ? name.get() : "", *target};
}

bool writeDesktopLink(const std::filesystem::path& file, const DesktopLink& link) {
    const GlibPointer<GKeyFile> content(g_key_file_new());
    const auto set = [&](const char* key, const char* text) {
        g_key_file_set_string(content.get(), G_KEY_FILE_DESKTOP_GROUP, key, text);
    };
    set(G_KEY_FILE_DESKTOP_KEY_TYPE, G_KEY_FILE_DESKTOP_TYPE_LINK);
    set(G_KEY_FILE_DESKTOP_KEY_NAME, link.name.c_str());
    set(G_KEY_FILE_DESKTOP_KEY_URL, fileUrl(link.target).c_str());
    return g_key_file_save_to_file(content.get(), file.c_str(), nullptr);
}

} // namespace platform
