#pragma once

#include <filesystem>

namespace platform {

/// A lock that only one owner can have at a time, in the form of a file. It is released when its process
/// ends, even after a crash.
class InstanceLock {
  public:
    /// Takes the lock if nobody has it. The file's folder must exist. Throws a `std::system_error` if the
    /// file can't be made.
    explicit InstanceLock(std::filesystem::path file);
    InstanceLock(const InstanceLock&) = delete;
    InstanceLock& operator=(const InstanceLock&) = delete;
    /// Releases the lock and removes its file.
    ~InstanceLock();

    bool isOwned() const { return descriptor >= 0; }

    /// True if anybody has the lock, including this process. Throws a `std::system_error` if that can't be
    /// found out.
    static bool isHeld(const std::filesystem::path& file);

  private:
    const std::filesystem::path file;
    int descriptor = -1;
};

/// Marks a folder as in use until this object is destroyed, or its process ends. Programs that clean up
/// temporary folders respect the mark. Other machines don't see the mark.
class FolderClaim {
  public:
    /// Does nothing if the folder can't be marked.
    explicit FolderClaim(const std::filesystem::path& folder);
    FolderClaim(const FolderClaim&) = delete;
    FolderClaim& operator=(const FolderClaim&) = delete;
    ~FolderClaim();

    /// Returns a path that leads to this folder as long as this object exists, even if another folder gets
    /// its name meanwhile. Empty if this user has no such folder.
    std::filesystem::path ownFolder() const;

    /// True if anybody has marked the folder, including this process.
    static bool isHeld(const std::filesystem::path& folder);

  private:
    const int descriptor;
};

} // namespace platform
