#pragma once

#include <filesystem>

namespace platform {

/// Programs that share a file take turns in changing it: each reads what the one before has written. The lock
/// lies beside the file, which is another one after each turn. Where no lock can be made, nobody waits. What
/// killed writers have left of their replacements goes.
class WriterLock {
  public:
    /// Returns when it is this writer's turn.
    explicit WriterLock(const std::filesystem::path& file);
    WriterLock(const WriterLock&) = delete;
    WriterLock& operator=(const WriterLock&) = delete;
    ~WriterLock();

  private:
    const int descriptor;
};

} // namespace platform
