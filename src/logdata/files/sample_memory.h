#pragma once

#include <atomic>

#include "logdata/stf/sample_bytes.h"

namespace qtr {

/// Samples that logs hold in memory beside their files. Any thread may call.
class SampleMemory {
  public:
    explicit SampleMemory(uint64_t mostBytes) : mostBytes(mostBytes) {}
    /// That of all logs together has 256 MiB.
    static SampleMemory& ofProgram();

    /// Null when there is no room for so many bytes. A copy gives its room back when it dies, and dies before
    /// this does.
    stf::SampleBytes::Copy copy(const stf::SampleBytes& bytes);

  private:
    const uint64_t mostBytes;
    std::atomic<uint64_t> usedBytes = 0;
};

} // namespace qtr
