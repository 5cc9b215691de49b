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

    /// Loads a library in place of the present one. A name without a folder is searched for in the system's
    /// folders. Returns false if the library can't be loaded.
    bool load(const std::filesystem::path& name);
    void unload();

    /// Returns null if the library has no such function, or isn't loaded.
    template <class Function>
    Function* function(const char* name) const {
        return reinterpret_cast<Function*>(address(name));
    }

  private:
    void* address(const char* name) const;

    void* handle = nullptr;
};

} // namespace platform
