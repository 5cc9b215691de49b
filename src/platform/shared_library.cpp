#include "platform/shared_library.h"

#include <dlfcn.h>

#include <utility>

namespace platform {

bool SharedLibrary::load(const std::filesystem::path& name) {
    unload();
    handle = dlopen(name.c_str(), RTLD_NOW | RTLD_LOCAL);
    return handle != nullptr;
}

void SharedLibrary::unload() {
    if (void* const held = std::exchange(handle, nullptr)) dlclose(held);
}

void* SharedLibrary::address(const char* name) const {
    return handle ? dlsym(handle, name) : nullptr;
}

} // namespace platform
