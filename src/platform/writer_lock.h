#pragma once

#include <filesystem>

namespace platform {

/// Lets only one program at a time change a shared file. The lock is a second file, since every change
/// replaces the shared file. If the lock can't be made, nobody waits. Also removes unfinished files of
/// writers that were killed.
class WriterLock {
  public:
    /// Waits until no other writer has the lock.
    explicit WriterLock(const std::filesystem::path& file);
    WriterLock(const WriterLock&) = delete;
    WriterLock& operator=(const WriterLock&) = delete;
    ~WriterLock();

  private:
    const int descriptor;
};

} // namespace platform
