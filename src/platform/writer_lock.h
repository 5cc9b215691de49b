#pragma once

#include <filesystem>

namespace platform {

/// Makes programs that share a file change it one after the other, so that each reads what the one before has
/// written. The lock is another file next to the shared one, since every change replaces the shared file. If
/// the lock can't be made, nobody waits. Also removes unfinished replacements of writers that were killed.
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
