/*
 * Asks GLib for the MIME type that fits a file name, and for the description and icon names of
 * such a type.
 */
#include "platform/file_types.h"

#include <string_view>

#include "platform/glib_pointer.h"

namespace platform {

std::string fileTypeOf(const std::filesystem::path& path) {
    return GlibPointer<char>(g_content_type_guess(path.c_str(), nullptr, 0, nullptr)).get();
}

FileTypeDescription describeFileType(const std::string& type) {
    FileTypeDescription description;
    description.name = GlibPointer<char>(g_content_type_get_description(type.c_str())).get();
    const GlibPointer<GIcon> icon(g_content_type_get_icon(type.c_str()));
    // Other kinds of icons have no theme names, so the list stays empty.
    if (!G_IS_THEMED_ICON(icon.get())) return description;
    // The array ends with a null pointer and belongs to the icon.
    for (auto name = g_themed_icon_get_names(G_THEMED_ICON(icon.get())); *name; ++name)
        if (!std::string_view(*name).ends_with("-symbolic")) description.iconNames.push_back(*name);
    return description;
}

} // namespace platform
