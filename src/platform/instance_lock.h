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

/// Marks a folder as in use for as long as its process lives, also for programs that clean up folders of
/// temporary files. Only programs on this machine see it.
class FolderClaim {
  public:
    /// Without the right or the means to mark it, the folder stays as it is.
    explicit FolderClaim(const std::filesystem::path& folder);
    FolderClaim(const FolderClaim&) = delete;
    FolderClaim& operator=(const FolderClaim&) = delete;
    ~FolderClaim();

    /// Leads to this very folder while the claim lives, whatever gets its name meanwhile. Empty when it
    /// belongs to another user, and for what is no folder.
    std::filesystem::path ownFolder() const;

    /// Whether somebody uses the folder, this process included.
    static bool isHeld(const std::filesystem::path& folder);

  private:
    const int descriptor;
};

} // namespace platform
