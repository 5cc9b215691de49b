#pragma once

#include <filesystem>

namespace platform {

/// A library that is loaded at run time instead of being linked. The destructor unloads it.
class SharedLibrary {
  public:
    SharedLibrary() = default;
    SharedLibrary(const SharedLibrary&) = delete;
    SharedLibrary& operator=(const SharedLibrary&) = delete;
    ~SharedLibrary() { unload(); }

    /// Unloads the present library, and loads another one. A name without a folder is searched for in the
    /// system's folders. Returns false if there is no such library: then none is loaded.
    bool load(const std::filesystem::path& name);
    void unload();

    /// Returns null if the library has no such function, or isn't loaded. The function is valid until the
    /// library is unloaded.
    template <class Function>
    Function* function(const char* name) const {
        return reinterpret_cast<Function*>(address(name));
    }

  private:
    void* address(const char* name) const;

    void* handle = nullptr;
};

} // namespace platform
