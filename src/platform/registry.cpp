/*
 * Keeps typed values in a GLib key file, where each key is a group and each value is GVariant
 * text. Reading calls parse the file anew and treat a damaged one as empty. Changing calls take
 * the lock first, then load, change and write back the whole content, since content loaded before
 * the lock could be out of date by the time it is written.
 */
#include "platform/registry.h"

#include <cerrno>
#include <string>

#include "platform/file.h"
#include "platform/glib_pointer.h"
#include "platform/system_error.h"
#include "platform/writer_lock.h"

namespace platform {

namespace {

using Content = GlibPointer<GKeyFile>;

/// Returns null if the file is damaged.
Content load(const std::filesystem::path& file) {
    Content content(g_key_file_new());
    // Gives empty content, not null, so `takeOver` doesn't try to rename a file that isn't there.
    if (!fileStatus(file)) return content;
    const File stored(file, FileMode::Read | FileMode::ShareAll);
    std::string text(static_cast<std::size_t>(stored.size()), '\0');
    // Drops the rest of the buffer if fewer bytes were read than the size promised.
    text.resize(stored.read(text.data(), text.size(), 0));
    const bool isWhole = text.empty() || g_key_file_load_from_data(content.get(), text.data(), text.size(),
                                                                   G_KEY_FILE_KEEP_COMMENTS, nullptr);
    return isWhole ? std::move(content) : nullptr;
}

Content read(const std::filesystem::path& file) {
    Content content = load(file);
    return content ? std::move(content) : Content(g_key_file_new());
}

/// Reads the file in order to change it. If it is damaged, renames it and begins a new one.
Content takeOver(const std::filesystem::path& file) {
    if (!load(file)) std::filesystem::rename(file, file.string() + ".damaged");
    return read(file);
}

void write(const std::filesystem::path& file, GKeyFile* content) {
    std::size_t length = 0;
    const GlibPointer<char> text(g_key_file_to_data(content, &length, nullptr));
    FileReplacement replacement(file);
    File written = replacement.file();
    // If this throws, `commit` isn't reached.
    written.write(text.get(), length, 0);
    replacement.commit();
}

/// Escapes characters that have a meaning in the file.
std::string escaped(const std::string& name) {
    // Keeps backslashes and UTF-8 as they are. For example, "a]b c" becomes "a%5Db%20c", so a
    // bracket can't end the group's name early.
    const GlibPointer<char> text(g_uri_escape_string(name.c_str(), "\\", true));
    return text.get();
}

std::string escapedValueName(const std::string& name) {
    // A key file needs a name for each value. "%" can't collide with another name, since `escaped`
    // turns a percent sign into "%25".
    return name.empty() ? "%" : escaped(name);
}

GlibPointer<GVariant> toVariant(const Registry::Value& value) {
    const auto* const number = std::get_if<std::uint32_t>(&value);
    GVariant* const variant =
        number ? g_variant_new_uint32(*number) : g_variant_new_string(std::get<std::string>(value).c_str());
    // New variants have a floating reference. Sinking it makes the pointer the owner.
    return GlibPointer<GVariant>(g_variant_ref_sink(variant));
}

std::optional<Registry::Value> toValue(const char* text) {
    const GlibPointer<GVariant> variant(g_variant_parse(nullptr, text, nullptr, nullptr, nullptr));
    if (variant && g_variant_is_of_type(variant.get(), G_VARIANT_TYPE_UINT32))
        return g_variant_get_uint32(variant.get());
    if (variant && g_variant_is_of_type(variant.get(), G_VARIANT_TYPE_STRING))
        return g_variant_get_string(variant.get(), nullptr);
    // Text that doesn't parse, or has another type, counts as no value.
    return std::nullopt;
}

} // namespace

bool Registry::hasKey(const std::string& key) const {
    return g_key_file_has_group(read(file).get(), escaped(key).c_str());
}

void Registry::createKey(const std::string& key) {
    std::filesystem::create_directories(file.parent_path());
    const WriterLock lock(file);
    const Content content = takeOver(file);
    const std::string group = escaped(key);
    if (g_key_file_has_group(content.get(), group.c_str())) return;
    // Makes an empty group: a group stays when its last value is removed.
    g_key_file_set_value(content.get(), group.c_str(), "first", "");
    g_key_file_remove_key(content.get(), group.c_str(), "first", nullptr);
    write(file, content.get());
}

std::optional<Registry::Value> Registry::value(const std::string& key, const std::string& name) const {
    const GlibPointer<char> text(g_key_file_get_value(read(file).get(), escaped(key).c_str(),
                                                      escapedValueName(name).c_str(), nullptr));
    return text ? toValue(text.get()) : std::nullopt;
}

void Registry::setValue(const std::string& key, const std::string& name, const Value& value) {
    const WriterLock lock(file);
    const Content content = takeOver(file);
    const std::string group = escaped(key);
    if (!g_key_file_has_group(content.get(), group.c_str())) throwSystemError(ENOENT);
    // `true` adds the type: 5 is stored as "uint32 5". A plain "5" would be parsed as an int32,
    // which `toValue` rejects.
    const GlibPointer<char> text(g_variant_print(toVariant(value).get(), true));
    g_key_file_set_value(content.get(), group.c_str(), escapedValueName(name).c_str(), text.get());
    write(file, content.get());
}

} // namespace platform
