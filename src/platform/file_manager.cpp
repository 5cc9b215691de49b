/*
 * Sends requests to the desktop's file manager over the D-Bus session bus. The public functions
 * choose the remote method and pass their paths to `callFileManager`, which turns them into URLs
 * and blocks until an answer or a failure.
 */
#include "platform/file_manager.h"

#include "platform/desktop.h"
#include "platform/glib_pointer.h"

namespace platform {

namespace {

/// Calls a function of the file manager. Waits only for a short time, since the file manager may hang.
bool callFileManager(const char* method, const std::vector<std::filesystem::path>& files) {
    constexpr int patience = 2000; // milliseconds
    const GlibPointer<GDBusConnection> session(g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr));
    if (!session) return false;
    GVariantBuilder urls;
    g_variant_builder_init(&urls, G_VARIANT_TYPE("as"));
    for (const auto& file : files) g_variant_builder_add(&urls, "s", fileUrl(file).c_str());
    // `g_variant_new` takes the strings out of the builder and ends it, so it needs no cleanup.
    const GlibPointer<GVariant> answer(g_dbus_connection_call_sync(
        session.get(), "org.freedesktop.FileManager1", "/org/freedesktop/FileManager1",
        "org.freedesktop.FileManager1", method, g_variant_new("(ass)", &urls, ""), nullptr,
        G_DBUS_CALL_FLAGS_NONE, patience, nullptr, nullptr));
    // An answer without values still counts as success; an error or a timeout gives null.
    return answer != nullptr;
}

} // namespace

bool showInFileManager(const std::filesystem::path& file) {
    return callFileManager("ShowItems", {file});
}

bool showFileProperties(const std::vector<std::filesystem::path>& files) {
    return callFileManager("ShowItemProperties", files);
}

} // namespace platform
