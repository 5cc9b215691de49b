#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "store/velmora5.h"

namespace qtr::stf {

/// The recorded bytes of an item, which are in memory or still in the log's file. They are valid until the
/// session moves or deletes them.
class SampleBytes {
  public:
    using Copy = std::shared_ptr<const std::vector<char>>;

    SampleBytes() = default;
    /// Returns the bytes of an item, or nothing if it has none.
    static std::optional<SampleBytes> ofItem(Velmora5::ItemHandle item);

    uint64_t size() const { return byteCount; }
    void limitTo(uint64_t size) { byteCount = std::min(byteCount, size); }

    /// Returns the bytes; null while they are only in the file.
    const char* inMemory() const { return copy ? copy->data() : loaded; }
    /// Sets a copy of all bytes, which is then read instead of the file. Null removes the copy.
    void setCopy(Copy bytes) { copy = std::move(bytes); }

    /// Reads bytes, beginning at `offset`. Threads may read at the same time if each has its own stream. A
    /// thread without a stream must be the only one that uses the session. Throws std::out_of_range past the
    /// end, and a quor::Exception if the file can't be read.
    void read(Velmora5::StreamHandle stream, uint64_t offset, std::span<char> destination) const;

  private:
    uint64_t byteCount = 0;
    const char* loaded = nullptr;
    Velmora5::SessionHandle session = nullptr;
    Velmora5::ValueHandle stored = nullptr;
    Copy copy;
};

} // namespace qtr::stf
