#pragma once

#include <atomic>

#include "logdata/stf/sample_bytes.h"

namespace qtr {

/// Limits the memory for copies of recorded samples. Without a copy, samples are read from their file.
/// Thread-safe.
class SampleMemory {
  public:
    explicit SampleMemory(uint64_t mostBytes) : mostBytes(mostBytes) {}
    /// Returns the memory that all logs share: 256 MiB.
    static SampleMemory& ofProgram();

    /// Returns a copy of the bytes, or null if there is no room for it. Deleting the copy frees its room. All
    /// copies must be deleted before this object.
    stf::SampleBytes::Copy copy(const stf::SampleBytes& bytes);

  private:
    const uint64_t mostBytes;
    std::atomic<uint64_t> usedBytes = 0;
};

} // namespace qtr
