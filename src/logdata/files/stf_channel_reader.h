#pragma once

#include <mutex>
#include <optional>

#include "logdata/files/lease_pool.h"
#include "logdata/stf/file.h"

namespace qtr {

struct SampleBlock;

/// Reads the samples of an open store-based log. Threads that share the log's lock read side by side.
class StfChannelReader {
  public:
    /// The file outlives it.
    explicit StfChannelReader(const stf::File& file) : file(file) {}

    /// Fills the block from an index on, and answers how many samples there were. Throws a quor::Exception
    /// for a block of another layout, and for a file that can't be read.
    size_t readSamples(const stf::Source& source, SampleBlock& block, uint64_t first);
    /// The last sample that isn't later, or with times of their own the first one; nothing before the start.
    std::optional<uint64_t> findSample(const stf::Source& source, LogTime time);
    /// Of the last one for an index behind it, if the samples have times of their own.
    LogTime sampleTime(const stf::Source& source, uint64_t index);

    /// Whoever holds the lock alone calls this after the file was opened, and before it is closed or moved.
    void restart();

  private:
    /// One of the store's streams.
    class Stream {
      public:
        Stream(Velmora5::SessionHandle session, std::mutex& sessionMutex);
        ~Stream();

        const Velmora5::StreamHandle handle;

      private:
        std::mutex& sessionMutex;
    };

    template <class Read>
    auto withStream(const Read& read);

    const stf::File& file;
    bool isStreamed = false;
    std::mutex sessionMutex; ///< for all that the store does for one thread at a time
    LeasePool<Stream> streams;
};

} // namespace qtr
