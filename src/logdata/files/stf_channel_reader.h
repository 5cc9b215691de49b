#pragma once

#include <mutex>
#include <optional>

#include "logdata/files/lease_pool.h"
#include "logdata/stf/file.h"

namespace qtr {

struct SampleBlock;

/// Reads the samples of an open store-based log. Threads that share the log's lock may read at the same time.
class StfChannelReader {
  public:
    /// The file must outlive the reader.
    explicit StfChannelReader(const stf::File& file) : file(file) {}

    /// Reads samples into the block, beginning with sample `first`, and returns how many. Throws a
    /// quor::Exception if the block has another layout, or if the file can't be read.
    size_t readSamples(const stf::Source& source, SampleBlock& block, uint64_t first);
    /// Returns the last sample at or before the time. With a fixed rate, the result may be past the end.
    std::optional<uint64_t> findSample(const stf::Source& source, LogTime time);
    LogTime sampleTime(const stf::Source& source, uint64_t index);

    /// Closes the streams of earlier reads. Call this with the log locked exclusively: after the file has
    /// been opened or read into memory, and before it is closed.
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
    std::mutex sessionMutex; ///< for calls of the store that only one thread may make at a time
    LeasePool<Stream> streams;
};

} // namespace qtr
