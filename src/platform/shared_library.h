#pragma once

#include <filesystem>

namespace platform {

/// A library that is found at run time instead of being linked, for the length of a scope.
class SharedLibrary {
  public:
    SharedLibrary() = default;
    SharedLibrary(const SharedLibrary&) = delete;
    SharedLibrary& operator=(const SharedLibrary&) = delete;
    ~SharedLibrary() { unload(); }

    /// Lets go of the library held before, and loads another: from its path, or by its bare name from where
    /// the system looks. False when there is none; nothing is held then.
    bool load(const std::filesystem::path& name);
    void unload();

    /// Null when the library has no such function, or when none is held. Good until the library is unloaded.
    template <class Function>
    Function* function(const char* name) const {
        return reinterpret_cast<Function*>(address(name));
    }

  private:
    void* address(const char* name) const;

    void* handle = nullptr;
};

} // namespace platform
