#pragma once

#include <memory>

#include <gio/gio.h>

namespace platform {

struct GlibRelease {
    void operator()(void* object) const { g_object_unref(object); }
    void operator()(char* text) const { g_free(text); }
    void operator()(GVariant* value) const { g_variant_unref(value); }
    void operator()(GKeyFile* content) const { g_key_file_free(content); }
    void operator()(GError* error) const { g_error_free(error); }
};

/// Owns an object that a function of GLib or GIO has made for its caller.
template <class Type>
using GlibPointer = std::unique_ptr<Type, GlibRelease>;

} // namespace platform
