#pragma once

#include <filesystem>

namespace platform {

/// A name that one owner at a time can hold, in the form of a file. The lock is gone with its process,
/// however that ends.
class InstanceLock {
  public:
    /// Takes the lock when nobody has it. The file's folder must exist; throws a `std::system_error` when the
    /// file can't be made.
    explicit InstanceLock(std::filesystem::path file);
    InstanceLock(const InstanceLock&) = delete;
    InstanceLock& operator=(const InstanceLock&) = delete;
    /// Releases the lock and removes its file.
    ~InstanceLock();

    bool isOwned() const { return descriptor >= 0; }

    /// Whether somebody has the lock, this process included. Throws a `std::system_error` when that can't be
    /// found out.
    static bool isHeld(const std::filesystem::path& file);

  private:
    const std::filesystem::path file;
    int descriptor = -1;
};

} // namespace platform
